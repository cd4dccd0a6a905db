#include "Sessions/Orders/AgentCommand.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QString AgentCommand::in(const QString &order, const QString &usersWords)
{
    static const Expression line(
        uR"((?i)^(?<run>(?:please\s+)?(?:run|execute|type|enter|führe?)\s+(?:the\s+|den\s+)?(?:command\s+|befehl\s+)?)?)"
        uR"(["'`“]?(?<name>/[a-z][\w:-]*)["'`”]?(?<rest>[ \t][^\n]*?)??(?:\s+(?:command|aus))?[.\s]*$)");
    static const Expression runs(uR"((?i)\b(?:run|execute|type|enter|führe?)\s+(?:the\s+|den\s+)?["'`“]?/[a-z])");
    const auto match = line->match(order.trimmed());
    const bool isCommand = match.hasMatch()
        && (match.capturedLength(u"rest") == 0 || match.capturedLength(u"run") > 0 || usersWords.contains(runs));
    return isCommand ? match.captured(u"name") + match.captured(u"rest") : QString();
}
