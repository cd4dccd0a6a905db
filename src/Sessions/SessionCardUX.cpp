/*
 * Picks the line under a card's title, trimmed, or nothing if it is blank.
 */
#include "Sessions/SessionCardUX.h"

#include "Platform/Expression.h"
#include "Sessions/AgentSession.h"
#include "Sessions/LiveAgentKind.h"

std::optional<QString> SessionCardUX::subtitle(const AgentSession &session, const QString &home)
{
    static const Expression machineLabel(uR"((?i)^(?:live|recent) (\w+)(?:\s*[·•|]\s*pid(?:\s+\d+)?)?$)");
    QString text = session.subtitle.value_or(QString()).trimmed();
    if (LiveAgentKinds::agentNames().contains(machineLabel->match(text).captured(1).toLower())) {
        text = session.cwd.trimmed();
        // With the slash, "/home/me/lantern" becomes "~/lantern", while "/home/me2" and the home
        // folder itself stay whole.
        if (text.startsWith(home + u'/'))
            text.replace(0, home.size(), u'~');
    }
    return text.isEmpty() ? std::nullopt : std::optional(text);
}
