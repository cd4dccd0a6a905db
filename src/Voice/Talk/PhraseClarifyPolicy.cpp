#include "Voice/Talk/PhraseClarifyPolicy.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

std::optional<QString> PhraseClarifyPolicy::question(const QString &heard)
{
    static const Expression asAgent(uR"((?i)^(?:please,? )?(?:(?:tell|ask)(?= \w+ to\b))"
                                    uR"(|(?:open|launch|start|continue|resume)(?= \w+(?: cli| session)?\W*$)))"
                                    uR"( (rock|crock|croc|grog)\b)");
    const QRegularExpressionMatch match = asAgent->match(heard.trimmed());
    if (!match.hasMatch())
        return std::nullopt;
    return u"SPEAK: I heard “%1”. Did you mean Grok?\nCHAT:\nI heard “%1”. Did you mean Grok? The alias `%1=grok` "
           u"under Settings → Voice → More voice options spares you this question."_s.arg(match.captured(1).toLower());
}
