#pragma once

/// The strips above the expanded island's body.
namespace IslandExpandedTopChrome {

struct Inputs
{
    int healthRows = 0;
    bool showsEmailUrgent = false;
    bool showsConfirm = false;
    bool showsSchedule = false;
    bool showsEmailHandoff = false;
};

/// The height of the strips, with the space below each.
double estimate(const Inputs &inputs);

} // namespace IslandExpandedTopChrome
