#include "Sessions/Feed/SessionCardStack.h"

#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;

static void addSubagent(QList<SessionCardStack> &stacks, const AgentSession &subagent)
{
    auto stack = std::ranges::find_if(stacks, [&subagent](const SessionCardStack &candidate) {
        return candidate.parent && candidate.id == subagent.parentSessionId;
    });
    if (stack == stacks.end()) {
        const QString id = "orphan:"_L1 + SessionIslandSlotPolicy::orphanStackKey(subagent);
        stack = std::ranges::find(stacks, id, &SessionCardStack::id);
        if (stack == stacks.end())
            stack = stacks.insert(stack, SessionCardStack{.id = id});
    }
    stack->subagents << subagent;
}

static std::pair<qint64, QString> placeOf(const SessionCardStack &stack)
{
    qint64 staleness = stack.parent ? SessionOrder::staleness(*stack.parent) : std::numeric_limits<qint64>::max();
    for (const AgentSession &subagent : stack.subagents)
        staleness = std::min(staleness, SessionOrder::staleness(subagent));
    return {staleness, stack.id};
}

QList<SessionCardStack> sessionCardStacks(const QList<AgentSession> &sessions, const QList<AgentSession> &context,
                                          const QString &home)
{
    QList<SessionCardStack> stacks;
    QList<AgentSession> subagents;
    for (const AgentSession &session : sessions) {
        if (session.isVelmoraBotActivity())
            continue;
        if (session.isSubagent())
            subagents << session;
        else
            stacks << SessionCardStack{.id = session.id, .parent = session};
    }
    for (const AgentSession &subagent : SessionOrder::newestFirst(subagents))
        addSubagent(stacks, subagent);
    for (const VelmoraBotGroupingPolicy::Group &group : VelmoraBotGroupingPolicy::grouped(sessions, context, home))
        stacks << SessionCardStack{.id = group.id(), .subagents = group.sessions, .velmoraBotGroup = group};
    return SessionOrder::sortedBy(std::move(stacks), placeOf);
}
