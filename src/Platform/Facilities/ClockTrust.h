#pragma once

#include <QString>

/// What the time of day is worth. Cheap.
struct ClockTrust
{
    QString boot; ///< another one after each start of the machine
    bool isKept = false; ///< the network or the like has set the clock right, and nobody has set it since
    bool mayStandStill = false; ///< as that of a virtual machine does while it is paused

    static ClockTrust ofThisSystem();

    bool operator==(const ClockTrust &) const = default;
};
