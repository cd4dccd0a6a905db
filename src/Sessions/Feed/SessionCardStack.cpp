/*
 * Arranges the sessions of one section into stacks and sorts them. The stacks of the parents must
 * all exist before the first sub-agent is placed, or it would be taken for an orphan; the
 * workspaces follow, and the sort comes last.
 */
#include "Sessions/Feed/SessionCardStack.h"

#include "Sessions/CardDetails.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;

static void addSubagent(QList<SessionCardStack> &stacks, const AgentSession &subagent)
{
    auto stack = std::ranges::find_if(stacks, [&subagent](const SessionCardStack &candidate) {
        return candidate.parent && candidate.id == subagent.parentSessionId;
    });
    if (stack == stacks.end()) {
        // The prefix keeps these ids apart from those of sessions. Orphans with the same key share
        // one stack, which the first of them creates.
        const QString id = "orphan:"_L1 + SessionIslandSlotPolicy::orphanStackKey(subagent);
        stack = std::ranges::find(stacks, id, &SessionCardStack::id);
        if (stack == stacks.end())
            stack = stacks.insert(stack, SessionCardStack{.id = id});
    }
    stack->subagents << subagent;
}

/// 0 for a stack that waits for the user, 2 for one with nothing but notes of the persona.
static int rankOf(const SessionCardStack &stack, const QSet<QString> &waitingIDs)
{
    // One waiting card, parent or sub-agent, lifts the whole stack; a single card that is no note
    // keeps it out of the last rank.
    QList<AgentSession> cards = stack.subagents;
    if (stack.parent)
        cards << *stack.parent;
    if (std::ranges::any_of(cards, [&](const AgentSession &card) { return waitingIDs.contains(card.id); }))
        return 0;
    return std::ranges::all_of(cards, CardDetails::isMereNote) ? 2 : 1;
}

static std::pair<qint64, QString> placeOf(const SessionCardStack &stack)
{
    // The freshest card counts: a parent of staleness 500 with a sub-agent of 20 gives 20. The
    // maximum stands in for an absent parent, and the id settles ties, so equal stacks keep their
    // order.
    qint64 staleness = stack.parent ? SessionOrder::staleness(*stack.parent) : std::numeric_limits<qint64>::max();
    for (const AgentSession &subagent : stack.subagents)
        staleness = std::min(staleness, SessionOrder::staleness(subagent));
    return {staleness, stack.id};
}

QList<SessionCardStack> sessionCardStacks(const QList<AgentSession> &sessions, const QList<AgentSession> &context,
                                          const QString &home, const QSet<QString> &waitingIDs)
{
    QList<SessionCardStack> stacks;
    QList<AgentSession> subagents;
    for (const AgentSession &session : sessions) {
        // Left out here because the grouping below gets the full `sessions` and makes stacks of
        // its own.
        if (session.isVelmoraBotActivity())
            continue;
        if (session.isSubagent())
            subagents << session;
        else
            stacks << SessionCardStack{.id = session.id, .parent = session};
    }
    // Sub-agents are appended one by one, so sorting them beforehand puts every stack in order.
    for (const AgentSession &subagent : SessionOrder::newestFirst(subagents))
        addSubagent(stacks, subagent);
    for (const VelmoraBotGroupingPolicy::Group &group : VelmoraBotGroupingPolicy::grouped(sessions, context, home))
        stacks << SessionCardStack{.id = group.id(), .subagents = group.sessions, .velmoraBotGroup = group};
    // Pairs compare from the left: a waiting stack of staleness 900 stands before another of 5.
    return SessionOrder::sortedBy(std::move(stacks), [&](const SessionCardStack &stack) {
        return std::pair(rankOf(stack, waitingIDs), placeOf(stack));
    });
}
