#include "Sessions/Orders/AgentCommand.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QString AgentCommand::in(const QString &order, const QString &usersWords)
{
    static const Expression line(
        uR"((?i)^(?<run>(?:please\s+)?(?:run|execute|type|enter|führe?)\s+(?:the\s+|den\s+)?(?:command\s+|befehl\s+)?)?)"
        uR"(["'`“]?(?<name>/[a-z][\w:-]*)["'`”]?)"
        uR"((?<rest>[ \t]++(?!(?:and|then|und|dann)\b)[^\n]*?)??(?:\s+(?:command|aus))?[.\s]*$)");
    static const Expression runs(
        uR"((?i)\b(?:run|execute|type|enter|führe?)\s+(?:the\s+|den\s+)?["'`“]?(?:/|slash )[a-z])");
    const auto match = line->match(order.trimmed());
    const QString name = match.captured(u"name"), rest = match.captured(u"rest").trimmed();
    // "/model opus" for "switch Claude to Opus".
    const bool isBrains = !rest.contains(u' ') && !usersWords.contains(name);
    const bool isCommand = match.hasMatch()
        && (rest.isEmpty() || isBrains || match.capturedLength(u"run") > 0 || usersWords.contains(runs));
    return isCommand ? (name + u' ' + rest).trimmed() : QString();
}

bool AgentCommand::mayRunAnother(LiveAgentKind kind, const QString &command)
{
    constexpr QStringView known = u" /clear /compact /exit /models /new /quit /redo /sessions /summarize /undo ";
    return kind == LiveAgentKind::OpenCode && !command.contains(u' ') && !known.contains(u' ' + command + u' ');
}
