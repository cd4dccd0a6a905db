/*
 * Keeps the open journeys in one map behind a lock, so one thread can begin a journey and another
 * can end it. A begin starts a signpost and stores it under a new generation number; an end takes
 * the entry out and closes its signpost.
 */
#include "Perf/PerfJourney.h"

#include "Platform/Platform.h"

#include <map>
#include <mutex>

using namespace PerfJourney;

namespace {

struct OpenInterval
{
    Generation generation;
    PerfSignposts::Interval state;
};

/// Nothing is written to the log under the lock.
struct Journeys
{
    std::mutex lock;
    std::map<ID, OpenInterval> open;
    Generation lastGeneration = 0;
};

Journeys &journeys()
{
    return Platform::current().shared<Journeys>();
}

std::optional<Generation> openGeneration(ID journey)
{
    Journeys &all = journeys();
    const std::lock_guard guard(all.lock);
    const auto found = all.open.find(journey);
    return found == all.open.end() ? std::nullopt : std::optional(found->second.generation);
}

Generation storeBegin(ID journey)
{
    const PerfSignposts::Interval state = PerfSignposts::begin(signpostName(journey));
    Journeys &all = journeys();
    std::unique_lock guard(all.lock);
    // If two threads get here for the same kind, the first entry stays and both callers get its
    // generation. The counter rises even then, so generations may skip numbers.
    const auto [entry, isFirst] = all.open.try_emplace(journey, OpenInterval{++all.lastGeneration, state});
    const Generation generation = entry->second.generation;
    guard.unlock();
    if (!isFirst) // another thread was quicker
        PerfSignposts::end(state);
    return generation;
}

} // namespace

const char *PerfJourney::signpostName(ID journey)
{
    // In the order of `ID`, whose value is the index: TalkArm is 2 and gives "journey.talkArm".
    constexpr const char *names[] = {"journey.coldLaunch", "journey.islandExpand", "journey.talkArm",
                                     "journey.transcriptInsert", "journey.sessionListPublish"};
    return names[int(journey)];
}

Generation PerfJourney::begin(ID journey, OpenPolicy policy)
{
    // The old journey has to go first, or `storeBegin` would keep it and drop the new one.
    if (policy == OpenPolicy::Restart)
        end(journey);
    else if (const auto generation = openGeneration(journey))
        return *generation;
    return storeBegin(journey);
}

void PerfJourney::end(ID journey, std::optional<Generation> generation)
{
    Journeys &all = journeys();
    std::unique_lock guard(all.lock);
    const auto found = all.open.find(journey);
    // An end with generation 3 does nothing once 4 is open.
    if (found == all.open.end() || (generation && *generation != found->second.generation))
        return;
    const PerfSignposts::Interval state = found->second.state;
    all.open.erase(found);
    guard.unlock();
    PerfSignposts::end(state);
}
