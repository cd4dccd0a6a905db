/*
 * Computes the height of the collapsed and of the expanded panel from numbers alone. For the
 * expanded one, the fixed parts are summed up as chrome, the body is fitted into what the screen
 * leaves, and the glow's bleed is added.
 */
#include "Island/Panel/PanelHeightPolicy.h"

#include "Island/IslandGeometry.h"

#include <algorithm>
#include <cmath>

constexpr double leastBodyHeight = 120;
constexpr double settingsHeight = 480;
constexpr double stripHeight = 4;

PanelHeightPolicy::CollapsedMetrics PanelHeightPolicy::collapsedMetrics(const NotchMetrics &notch, Activity activity)
{
    if (notch.isOverWindows && activity != Activity::Talk)
        return {stripHeight, 0};
    return {notch.height, activity == Activity::Quiet ? 0 : IslandGeometry::collapsedGlowBleed};
}

double PanelHeightPolicy::sessionsFeedHeight(qsizetype cards)
{
    // Two cards get the room of three, 3 * 136 + 30 = 438, and nine that of five, 710.
    return std::clamp(double(cards), 3.0, 5.0) * 136 + 30;
}

double PanelHeightPolicy::Content::desiredBody(double most) const
{
    return std::max({sideColumn, feed, !showsSettings ? 0 : isFullHeight ? most : settingsHeight});
}

static double bodyHeight(const PanelHeightPolicy::Content &content, double chrome, double available)
{
    const double side = content.sideColumn;
    // On a screen that is too short, the side column still sets the cap, so it is not cut off.
    const double cap = std::max({available - chrome, side, leastBodyHeight});
    const double desired = content.desiredBody(cap);
    if (content.isFullHeight)
        return std::clamp(desired, 0.58 * cap, cap);
    if (content.showsSettings)
        return std::min(desired, cap);

    // The upper bound is at least 140, as `std::clamp` needs it to be no lower than the 100.
    const double compact = std::clamp(desired, 100.0, std::max(0.38 * cap, 140.0));
    if (content.sessionsFloor <= 0)
        return std::max(side, compact);
    const double usable = std::max(compact, std::min(content.sessionsFloor, cap));
    // Three quarters of chrome and body together: with a chrome of 100 and 500 usable, 0.75 * 600
    // - 100 = 350.
    return std::min(std::max({side, 0.75 * (chrome + usable) - chrome, leastBodyHeight}), usable);
}

double PanelHeightPolicy::expandedPanelHeight(const Content &content, const Screen &screen)
{
    const double chrome = NotchMetrics::of(screen).height + 6 + content.topChrome + content.footer + 8 + 10;
    const double body = bodyHeight(content, chrome, IslandGeometry::availableHeight(screen));
    return std::ceil(chrome + body + IslandGeometry::expandedGlowBleed);
}
