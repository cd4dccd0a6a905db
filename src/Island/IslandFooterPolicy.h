/*
 * Describes one figure of the footer and declares the functions that make it. Check `isPresent`
 * first: it is false when the use is too small to show, and the other members then say nothing.
 */
#pragma once

#include "Platform/Field.h"

/// One of the footer's figures of the machine's load.
struct ResourceReadout
{
    Q_GADGET
    Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")

public:
    // In rising order of load; the limits differ between disk and the others.
    enum class UsageBand { Good, Medium, High };
    Q_ENUM(UsageBand)

    FIELD(bool, isPresent)
    FIELD(QString, name)
    FIELD(QString, value)
    FIELD(QString, percentLabel)
    FIELD(double, fraction) ///< from 0 to 1
    FIELD(UsageBand, band)

    bool operator==(const ResourceReadout &) const = default;
};

namespace IslandFooterPolicy {

// Takes a fraction from 0 to 1, unlike the functions below, whose `percent` runs to 100.
QString progressPercentLabel(double fraction);

ResourceReadout processor(double percent);
ResourceReadout memory(double usedGB, double totalGB, double percent);
ResourceReadout disk(double usedGB, double totalGB, double percent, std::optional<bool> isSolidState);

} // namespace IslandFooterPolicy
