/*
 * Decides which running agent has which conversation, from start times, folders, what windows tell
 * and what earlier scans found. `find` first works out when each conversation was last begun or
 * resumed, then goes through them in that order, so that a later one can take an agent away from
 * an earlier one. For each it narrows down the agents that may have it. A single one left gets it;
 * several make it unclear. The candidates are stored in the caches, and the next scan starts from
 * them.
 */
#include "Sessions/Discovery/CLI/TalkOwners.h"

#include "Sessions/Discovery/DiscoveryCaches.h"

#include <functional>

using TalkOwners::Agent;
using TalkOwners::Owners;
using TalkOwners::Talk;
using Test = std::function<bool(const Agent &)>;

bool TalkOwners::isStart(const QDateTime &talkBegun, const QDateTime &agentStarted)
{
    // For a start at 12:00:00 this accepts 11:59:59 to 12:01:00.
    constexpr qint64 slowestStart = 60;
    return talkBegun >= agentStarted.addSecs(-1) && talkBegun <= agentStarted.addSecs(slowestStart);
}

static TalkUse firstUse(const Talk &talk, const QList<Agent> &agents)
{
    // An invalid `openedAt` is less than any valid time, so `begunAt` counts then. If no possible
    // agent ran yet at that time, one must have come back to the conversation later, and the last
    // writing is the best time known for it.
    const QDateTime at = std::max(talk.begunAt, talk.openedAt);
    const auto wasThere = [&](const Agent &agent) {
        return talk.possible.contains(agent.pid) && agent.startedAt.addSecs(-1) <= at;
    };
    return {std::ranges::any_of(agents, wasThere) ? at : talk.writtenAt, talk.openedAt};
}

static bool hasEnded(const TalkUse &use, const QList<Agent> &agents)
{
    // One ended candidate is enough, even if others still run, as it may have been the one that
    // had the conversation.
    return std::ranges::any_of(
        use.agents, [&](const QString &key) { return std::ranges::find(agents, key, &Agent::key) == agents.end(); });
}

static TalkUse lastUse(const Talk &talk, const QList<Agent> &agents, const std::optional<TalkUse> &known)
{
    // What is written within 10 seconds after the candidates were last seen may be the last turn
    // of one that has ended since. Later writing must come from another agent.
    constexpr qint64 lastTurn = 10; // between two looks
    if (!known || talk.openedAt != known->openedAt)
        return firstUse(talk, agents);
    // Codex may write on without its terminal, but notes when another opens the talk.
    const bool isResumed =
        hasEnded(*known, agents) && !talk.openedAt.isValid() && talk.writtenAt > known->seenAt.addSecs(lastTurn);
    // A resumed conversation starts without candidates, as the old ones say nothing about who took
    // it up.
    return isResumed ? TalkUse{talk.writtenAt} : *known;
}

Owners TalkOwners::find(const QList<Agent> &agents, QList<Talk> talks, const QDateTime &now, DiscoveryCaches &caches)
{
    QHash<QString, TalkUse> uses;
    for (const Talk &talk : std::as_const(talks))
        uses.insert(talk.name, lastUse(talk, agents, caches.talkUses.find(talk.name)));
    std::ranges::sort(talks, {}, [&](const Talk &talk) { return uses[talk.name].at; });

    Owners owners;
    QHash<int, Talk> own; // what each had for sure
    QSet<int> unsure; // who may have left it
    for (const Talk &talk : std::as_const(talks)) {
        TalkUse &use = uses[talk.name];
        const bool isOver = hasEnded(use, agents);
        const auto isToldOrNamed = [&](const Agent &agent) {
            return agent.told ? *agent.told == talk.name : talk.named.contains(agent.pid);
        };
        const auto beganWith = [&](const Agent &agent) {
            return !own.contains(agent.pid) && isStart(use.at, agent.startedAt);
        };
        const auto hadIt = [&](const Agent &agent) { return use.agents.contains(agent.key); };
        const auto mayHaveIt = [&](const Agent &agent) {
            const auto other = own.constFind(agent.pid);
            // An agent that was sure to have another conversation hasn't left it if that one waits
            // for an answer or was written after this use. Say A was written at 12:10 and B last
            // used at 12:05: the agent of A can't have gone to B.
            const bool hasStayed = other != own.cend() && (other->asks || other->writtenAt > use.at);
            return !agent.told && !hasStayed && talk.possible.contains(agent.pid)
                && agent.startedAt.addSecs(-1) <= use.at && (!isOver || hadIt(agent));
        };
        QList<Agent> possible = agents;
        possible.removeIf([&](const Agent &agent) { return !isToldOrNamed(agent) && !mayHaveIt(agent); });
        const bool isKnown = std::ranges::any_of(possible, isToldOrNamed);
        // From the strongest evidence to the weakest. A test that no candidate passes is skipped,
        // so it never empties the list.
        for (const Test &isLikelier : {Test(isToldOrNamed), Test(beganWith), Test(hadIt)}) {
            if (std::ranges::any_of(possible, isLikelier))
                possible.removeIf(std::not_fn(isLikelier));
        }

        // A question stays where the user was told of it until it is answered.
        const bool staysUnclear = !isKnown && (isOver || (talk.asks && use.agents.size() > 1));
        if (possible.size() == 1 && !staysUnclear) {
            own.insert(possible[0].pid, talk);
            // A sure conversation with a later use settles where the agent is, whatever was
            // unclear before.
            unsure.remove(possible[0].pid);
        } else if (!possible.isEmpty() && !talk.mayBeElsewhere) {
            owners.unclear.insert(talk.name, possible[0].pid);
            for (const Agent &agent : std::as_const(possible))
                unsure << agent.pid;
        }
        // Otherwise the earlier candidates stay on record, so the next scan finds it just as
        // unclear instead of settling on whoever is left.
        if (!staysUnclear) {
            use.agents.clear();
            for (const Agent &agent : std::as_const(possible))
                use.agents << agent.key;
        }
        if (!hasEnded(use, agents))
            use.seenAt = now;
        caches.talkUses.store(talk.name, use);
    }
    // An agent may have gone from its sure conversation to an unclear one, so the sure one becomes
    // unclear as well.
    for (const auto &[pid, talk] : std::as_const(own).asKeyValueRange()) {
        if (unsure.contains(pid))
            owners.unclear.insert(talk.name, pid);
        else
            owners.talks.insert(pid, talk.name);
    }
    return owners;
}
