#pragma once

#include "Perf/PerfSignposts.h"

#include <optional>

/// Times what the user waits for and what ends in another place than it began. Of each kind one journey is open at
/// most. For any thread.
namespace PerfJourney {

enum class ID { ColdLaunch, IslandExpand, TalkArm, TranscriptInsert, SessionListPublish };
/// What a begin does to a journey of its kind that is still open.
enum class OpenPolicy { KeepExisting, Restart };
using Generation = quint64;

const char *signpostName(ID journey);

Generation begin(ID journey, OpenPolicy policy);
/// With a generation, a newer journey of the kind stays open.
void end(ID journey, std::optional<Generation> generation = {});

/// Leaves an open journey of the same kind alone.
template<typename Work>
decltype(auto) measure(ID journey, Work &&work)
{
    return PerfSignposts::interval(signpostName(journey), std::forward<Work>(work));
}

} // namespace PerfJourney
