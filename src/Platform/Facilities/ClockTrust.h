#pragma once

#include <QString>

/// What the time of day is worth. Cheap.
struct ClockTrust
{
    QString boot; ///< another one after each start of the machine
    bool isKept = false; ///< the network or the like has set the clock right, and nobody has set it since

    static ClockTrust ofThisSystem();

    bool operator==(const ClockTrust &) const = default;
};
