/*
 * Turns raw measurements into the footer's readouts. `processor`, `memory` and `disk` decide
 * whether there is enough to show and word the value; `readout` then adds the label, the fraction
 * and the band. A default `ResourceReadout` stands for nothing to show.
 */
#include "Island/IslandFooterPolicy.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

struct Bands
{
    double medium, high;
};
constexpr Bands loadBands{65, 88};
constexpr Bands diskBands{85, 95};
constexpr double leastShownGB = 0.05;

/// "Not a number" counts as 0.
double clamped(double fraction)
{
    return fraction >= 0 ? std::min(fraction, 1.0) : 0;
}

ResourceReadout readout(const QString &name, const QString &value, double percent, Bands bands)
{
    using enum ResourceReadout::UsageBand;
    // The band follows the exact percentage, the label a rounded one: a load of 87.6 reads "88%"
    // but is still Medium, as High begins at 88.
    const auto belowHigh = percent >= bands.medium ? Medium : Good;
    return {.isPresent = true,
            .name = name,
            .value = value,
            .percentLabel = IslandFooterPolicy::progressPercentLabel(percent / 100),
            .fraction = clamped(percent / 100),
            .band = percent >= bands.high ? High : belowHigh};
}

QString amounts(double usedGB, double totalGB)
{
    return QString::asprintf("%.0f/%.0fG", usedGB, totalGB);
}

} // namespace

QString IslandFooterPolicy::progressPercentLabel(double fraction)
{
    return u"%1%"_s.arg(std::lround(clamped(fraction) * 100));
}

ResourceReadout IslandFooterPolicy::processor(double percent)
{
    // Less than this would round to "0%". "Not a number" fails the comparison as well and shows
    // nothing.
    return percent >= 0.5 ? readout(u"CPU"_s, u"%1%"_s.arg(std::lround(percent)), percent, loadBands)
                          : ResourceReadout();
}

ResourceReadout IslandFooterPolicy::memory(double usedGB, double totalGB, double percent)
{
    return usedGB >= leastShownGB ? readout(u"RAM"_s, amounts(usedGB, totalGB), percent, loadBands) : ResourceReadout();
}

ResourceReadout IslandFooterPolicy::disk(double usedGB, double totalGB, double percent,
                                         std::optional<bool> isSolidState)
{
    // The general name stays when the kind of disk isn't known.
    QString name = u"Disk"_s;
    if (isSolidState)
        name = *isSolidState ? u"SSD"_s : u"HDD"_s;
    return usedGB >= leastShownGB ? readout(name, amounts(usedGB, totalGB), percent, diskBands) : ResourceReadout();
}

#include "moc_IslandFooterPolicy.cpp"
