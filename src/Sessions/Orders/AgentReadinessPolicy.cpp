#include "Sessions/Orders/AgentReadinessPolicy.h"

#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;

std::optional<QString> AgentReadinessPolicy::obstacle(const Sighting &sighting, const QDateTime &now)
{
    const AgentSession &card = sighting.card;
    // However long ago it asked: a dialog stays until it is answered.
    if (!card.recentMessages.isEmpty() && card.recentMessages.constLast().pendingBlockingTool)
        return atDialog;

    const bool hasWorked = !card.recentMessages.isEmpty() && card.lastActivity > sighting.startedAt.addSecs(1);
    // Claude Code tells of its opening dialogs as of any other, and loses nothing while it starts.
    if (hasWorked || LiveAgentKinds::fromSource(card.source) == LiveAgentKind::Claude)
        return std::nullopt;
    if (sighting.mayShowOpeningDialog)
        return u"it may still show an opening question, which Return would answer; give it its first prompt by hand"_s;
    if (sighting.startedAt.addSecs(startUpTime.count()) > now)
        return u"it has only just started; try again in a few seconds"_s;
    return std::nullopt;
}

QString AgentReadinessPolicy::asPlainRequest(const QString &order)
{
    const QString text = order.trimmed();
    return text.isEmpty() || text.front().isLetterOrNumber() ? text : "Task: "_L1 + text;
}
