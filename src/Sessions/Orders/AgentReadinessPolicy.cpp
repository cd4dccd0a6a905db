/*
 * Judges from a session's card and its start time whether an order can be typed to the agent now,
 * and shapes the order so that it is read as text. usualObstacle() asks for an open dialog first,
 * then for signs of work, and only then goes by the time since the start.
 */
#include "Sessions/Orders/AgentReadinessPolicy.h"

using namespace Qt::StringLiterals;

bool AgentReadinessPolicy::showsDialog(const AgentSession &card)
{
    return !card.recentMessages.isEmpty() && card.recentMessages.constLast().pendingBlockingTool;
}

std::optional<QString> AgentReadinessPolicy::openQuestion(const AgentSession &card)
{
    return showsDialog(card) ? std::optional(card.recentMessages.constLast().text) : std::nullopt;
}

bool AgentReadinessPolicy::hasWorked(const Sighting &sighting)
{
    // Activity must come more than a second after the start: for a start at 12:00:00, 12:00:01 is
    // not enough yet.
    return !sighting.card.recentMessages.isEmpty() && sighting.card.lastActivity > sighting.startedAt.addSecs(1);
}

std::optional<QString> AgentReadinessPolicy::usualObstacle(const Sighting &sighting, const QDateTime &now)
{
    // This comes first because an agent that has worked can be at a dialog too.
    if (showsDialog(sighting.card))
        return atDialog;
    if (hasWorked(sighting))
        return std::nullopt;
    // An agent started at 12:00:00 counts as starting until just before 12:00:08. From then on,
    // only a possible opening dialog stands in the way.
    const bool isStarting = sighting.startedAt.addSecs(startUpTime.count()) > now;
    if (sighting.mayShowOpeningDialog && !isStarting)
        return u"it may still show an opening question, which Return would answer; give it its first prompt by hand"_s;
    return isStarting ? std::optional(justStarted) : std::nullopt;
}

QString AgentReadinessPolicy::asPlainRequest(const QString &order)
{
    const QString text = order.trimmed();
    // "/clear" becomes "Task: /clear", while "Clear the list" stays as it is. The test for empty
    // text must come first, as front() needs a character.
    return text.isEmpty() || text.front().isLetterOrNumber() ? text : "Task: "_L1 + text;
}

QString AgentReadinessPolicy::asPlainRequest(const QString &order, const QString &mark)
{
    const QString text = asPlainRequest(order);
    return text.isEmpty() ? text : text + "\n\n"_L1 + mark;
}
