#include "Sessions/Discovery/CLI/TalkOwners.h"

#include "Sessions/Discovery/DiscoveryCaches.h"

#include <functional>

using namespace Qt::StringLiterals;
using TalkOwners::Agent;
using TalkOwners::Talk;

constexpr qint64 usualStart = 15, slowestStart = 60;
constexpr qint64 delay = 2; // until a prompt is written down
constexpr qint64 coarseness = 8; // of the time of the last key

static bool isWithin(const QDateTime &time, const QDateTime &from, qint64 seconds)
{
    return time >= from.addSecs(-1) && time <= from.addSecs(seconds);
}

/// It may have been started with a prompt, or with an old conversation.
static bool mayHaveTakenLastStep(const Agent &agent, const Talk &talk)
{
    return agent.startedAt.addSecs(-1) <= std::max(talk.usedAt, talk.writtenAt)
        && (!agent.untouchedSince.isValid() || agent.untouchedSince.addSecs(delay) >= talk.usedAt
            || isWithin(talk.usedAt, agent.startedAt, slowestStart));
}

static bool tookLastStep(const Agent &agent, const Talk &talk)
{
    return isWithin(talk.usedAt, agent.startedAt, usualStart)
        || (agent.untouchedSince.isValid()
            && isWithin(agent.untouchedSince, talk.usedAt.addSecs(-delay), coarseness + delay));
}

static bool startedWith(const Agent &agent, const Talk &talk)
{
    return isWithin(talk.begunAt, agent.startedAt, usualStart);
}

static bool isNamed(const Agent &agent, const Talk &talk)
{
    return talk.named.contains(agent.pid);
}

static bool wasThere(const Agent &agent, const Talk &talk)
{
    return agent.startedAt.addSecs(-1) <= talk.begunAt;
}

QHash<int, QString> TalkOwners::find(const QList<Agent> &agents, QList<Talk> talks, const QHash<int, QString> &shown,
                                     DiscoveryCaches &caches)
{
    TalkMemory &memory = caches.talkMemory;
    QHash<int, TalkStep> last;
    QHash<int, QString> found;
    QSet<int> settled;
    const auto settle = [&](const Agent &agent, const QString &talk, const QDateTime &at) {
        memory.store({agent.key, talk, at});
        settled << agent.pid;
        found.insert(agent.pid, talk);
    };
    for (const Agent &agent : agents) {
        TalkStep known = memory.lastOf(agent.key).value_or(TalkStep());
        const auto name = shown.constFind(agent.pid);
        if (name != shown.cend()) {
            const QString talk = name->isEmpty() ? agent.key : *name;
            if (known.talk != talk)
                known = {agent.key, talk, std::max(known.at.addMSecs(1), agent.untouchedSince.addSecs(-coarseness))};
        }
        if (known.talk.isEmpty())
            continue;
        auto talk = std::ranges::find(talks, known.talk, &Talk::name);
        if (talk == talks.end()) // a new one leaves no trace
            talk = talks.insert(talks.end(), {known.talk, known.at, known.at, known.at, {agent.pid}});
        talk->usedAt = known.at = std::max(talk->usedAt, known.at);
        last.insert(agent.pid, known);
        if (name != shown.cend())
            settle(agent, known.talk, known.at);
    }

    const auto had = [&](const Agent &agent, const Talk &talk) { return last.value(agent.pid).talk == talk.name; };
    const auto hasStayedAtFirst = [&](const Agent &agent) {
        const auto own = std::ranges::find(talks, found.value(agent.pid), &Talk::name);
        return own != talks.end() && startedWith(agent, *own);
    };
    const auto isPossible = [&](const Agent &agent, const Talk &talk) {
        const auto step = memory.lastIn(talk.name); // of one that may have ended
        const bool isOthers = step && step->agent != agent.key && step->at >= talk.usedAt;
        const bool showsFormer = shown.contains(agent.pid) && talk.usedAt > last.value(agent.pid).at;
        return had(agent, talk)
            || (talk.possible.contains(agent.pid) && !isOthers && !showsFormer && !hasStayedAtFirst(agent)
                && mayHaveTakenLastStep(agent, talk));
    };
    const std::function<bool(const Agent &, const Talk &)> surestFirst[] = {had, isNamed, tookLastStep, startedWith,
                                                                            wasThere};
    std::ranges::sort(talks, std::greater(), [](const Talk &talk) { return std::max(talk.usedAt, talk.writtenAt); });
    for (const Talk &talk : std::as_const(talks)) {
        QList<Agent> owners = agents;
        owners.removeIf([&](const Agent &agent) { return !isPossible(agent, talk); });
        const auto mayShowItSoon = [&](const Agent &agent) {
            return shown.contains(agent.pid) && talk.possible.contains(agent.pid) && tookLastStep(agent, talk);
        };
        if (owners.isEmpty() && std::ranges::none_of(agents, mayShowItSoon))
            memory.store({{}, talk.name, talk.usedAt}); // it was none that runs
        for (const auto &isSure : surestFirst) {
            if (std::ranges::any_of(owners, [&](const Agent &agent) { return isSure(agent, talk); }))
                owners.removeIf([&](const Agent &agent) { return !isSure(agent, talk); });
        }
        for (const Agent &agent : std::as_const(owners)) {
            if (owners.size() == 1 && !settled.contains(agent.pid))
                settle(agent, talk.name, talk.usedAt);
            settled << agent.pid; // it may have left its former one for this
        }
    }
    memory.save();
    return found;
}
