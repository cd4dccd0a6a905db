/*
 * Decides which agent has which conversation. `find` takes the conversations from the earliest use
 * to the latest and narrows down the agents for each, so that a later one replaces what an agent
 * had before. What cannot be decided is reported as unclear. The uses are kept in the caches from
 * call to call, as later decisions rest on who had a conversation and when it was last seen.
 */
#include "Sessions/Discovery/CLI/ConversationOwners.h"

#include "Sessions/Discovery/DiscoveryCaches.h"

#include <functional>

using ConversationOwners::Agent;
using ConversationOwners::Conversation;
using ConversationOwners::Owners;
using Test = std::function<bool(const Agent &)>;

bool ConversationOwners::isStart(const QDateTime &conversationBegun, const QDateTime &agentStarted)
{
    constexpr qint64 slowestStart = 60;
    return conversationBegun >= agentStarted.addSecs(-1) && conversationBegun <= agentStarted.addSecs(slowestStart);
}

static ConversationUse firstUse(const Conversation &conversation, const QList<Agent> &agents)
{
    // A conversation begun yesterday cannot date the use by an agent started at 10:00. If it was
    // written at 10:05, that time counts instead.
    const QDateTime at = std::max(conversation.begunAt, conversation.openedAt);
    const auto wasThere = [&](const Agent &agent) {
        return conversation.possible.contains(agent.pid) && agent.startedAt.addSecs(-1) <= at;
    };
    return {std::ranges::any_of(agents, wasThere) ? at : conversation.writtenAt, conversation.openedAt};
}

static bool hasEnded(const ConversationUse &use, const QList<Agent> &agents)
{
    // One missing agent is enough, even if others that may have had the conversation still run.
    // Without noted agents nothing has ended.
    return std::ranges::any_of(
        use.agents, [&](const QString &key) { return std::ranges::find(agents, key, &Agent::key) == agents.end(); });
}

static ConversationUse lastUse(const Conversation &conversation, const QList<Agent> &agents,
                               const std::optional<ConversationUse> &known)
{
    constexpr qint64 lastTurn = 10; // seconds in which an agent may write unseen before it ends
    // Another opening time makes all that was known void, including the agents.
    if (!known || conversation.openedAt != known->openedAt)
        return firstUse(conversation, agents);
    // Codex may write on after its terminal has closed, but notes when another one opens the conversation.
    const bool isResumed = hasEnded(*known, agents) && !conversation.openedAt.isValid()
        && conversation.writtenAt > known->seenAt.addSecs(lastTurn);
    // Last seen at 10:00:00, a text of 10:00:08 is still put down to the ended agent, one of
    // 10:00:20 to a new one. The new use has no agents yet.
    return isResumed ? ConversationUse{conversation.writtenAt} : *known;
}

Owners ConversationOwners::find(const QList<Agent> &agents, QList<Conversation> conversations, const QDateTime &now,
                                DiscoveryCaches &caches)
{
    QHash<QString, ConversationUse> uses;
    for (const Conversation &conversation : std::as_const(conversations))
        uses.insert(conversation.name, lastUse(conversation, agents, caches.conversationUses.find(conversation.name)));
    // The order matters: `own` must end with the latest conversation of each agent.
    std::ranges::sort(conversations, {}, [&](const Conversation &conversation) { return uses[conversation.name].at; });

    Owners owners;
    QHash<int, Conversation> own; // the last one that each agent had for sure, by process id
    QSet<int> unsure; // agents that may have left theirs since
    for (const Conversation &conversation : std::as_const(conversations)) {
        ConversationUse &use = uses[conversation.name];
        const bool isOver = hasEnded(use, agents);
        const auto isToldOrNamed = [&](const Agent &agent) {
            // What the terminal tells outweighs the arguments, which may name a conversation left
            // since.
            return agent.told ? *agent.told == conversation.name : conversation.named.contains(agent.pid);
        };
        const auto beganWith = [&](const Agent &agent) {
            // Only an agent's first conversation can have begun with it.
            return !own.contains(agent.pid) && isStart(use.at, agent.startedAt);
        };
        const auto hadIt = [&](const Agent &agent) { return use.agents.contains(agent.key); };
        const auto mayHaveIt = [&](const Agent &agent) {
            const auto other = own.constFind(agent.pid);
            // If its own conversation was written at 10:20, the agent did not leave it for one
            // used at 10:10. Nor does it leave one that asks.
            const bool hasStayed = other != own.cend() && (other->asks || other->writtenAt > use.at);
            return !agent.told && !hasStayed && conversation.possible.contains(agent.pid)
                && agent.startedAt.addSecs(-1) <= use.at && (!isOver || hadIt(agent));
        };
        QList<Agent> possible = agents;
        possible.removeIf([&](const Agent &agent) { return !isToldOrNamed(agent) && !mayHaveIt(agent); });
        const bool isKnown = std::ranges::any_of(possible, isToldOrNamed);
        // The strongest evidence comes first. A test that no agent passes is skipped, so it never
        // empties the list: of three agents, two may have begun with it and one of these had it
        // before.
        for (const Test &isLikelier : {Test(isToldOrNamed), Test(beganWith), Test(hadIt)}) {
            if (std::ranges::any_of(possible, isLikelier))
                possible.removeIf(std::not_fn(isLikelier));
        }

        // A question stays where the user was told of it until it is answered.
        const bool staysUnclear = !isKnown && (isOver || (conversation.asks && use.agents.size() > 1));
        if (possible.size() == 1 && !staysUnclear) {
            // A certain conversation also ends earlier doubt about this agent.
            own.insert(possible[0].pid, conversation);
            unsure.remove(possible[0].pid);
        } else if (!possible.isEmpty() && !conversation.mayBeElsewhere) {
            // The first agent stands for all that are possible, but each of them becomes unsure.
            owners.unclear.insert(conversation.name, possible[0].pid);
            for (const Agent &agent : std::as_const(possible))
                unsure << agent.pid;
        }
        // Otherwise the former agents stay noted, so the next call sees the same doubt.
        if (!staysUnclear) {
            use.agents.clear();
            for (const Agent &agent : std::as_const(possible))
                use.agents << agent.key;
        }
        // After an agent has ended the time stands still, and `lastUse` measures from it.
        if (!hasEnded(use, agents))
            use.seenAt = now;
        caches.conversationUses.store(conversation.name, use);
    }
    // This waits until the end, because a later conversation may still have made an agent unsure
    // of an earlier one.
    for (const auto &[pid, conversation] : std::as_const(own).asKeyValueRange()) {
        if (unsure.contains(pid))
            owners.unclear.insert(conversation.name, pid);
        else
            owners.conversations.insert(pid, conversation.name);
    }
    return owners;
}
