/*
 * Splits the island's height into a fixed part around the body and the body itself, which is
 * fitted into the room that remains. Full-height content, settings and ordinary content each have
 * their own limits.
 */
#include "Island/Panel/IslandHeightModel.h"

#include <algorithm>

using PanelHeightPolicy::Content;

static double chromeHeight(const Content &content, double notchHeight)
{
    return notchHeight + 6 + content.topChrome + content.footer + 8 + 10;
}

double IslandHeightModel::contentBodyHeight(const Content &content, double notchHeight, double available)
{
    const double chrome = chromeHeight(content, notchHeight);
    const double least = std::max(content.sideColumn, 120.0);
    // The cap never drops below `least`, so on a very low screen the total can exceed `available`.
    const double cap = std::max(available - chrome, least);
    const double needed = content.desiredBody(cap);
    if (content.isFullHeight)
        return std::clamp(needed, 0.58 * cap, cap);
    if (content.showsSettings)
        return std::min(needed, cap);

    const double floor = std::min(content.sessionsFloor, cap);
    // The upper bound includes both `floor` and 140, so it can't fall below the lower one, as
    // std::clamp requires.
    const double body =
        std::clamp(needed, std::max(floor, 100.0), std::max({floor, 0.38 * cap, content.sideColumn, 140.0}));
    if (content.sessionsFloor <= 0)
        return body;
    // With sessions, the whole island shrinks to three quarters: chrome of 100 and a body of 400
    // leave 375 in all, hence a body of 275, unless `least` is larger.
    return std::min(body, std::max(0.75 * (chrome + body) - chrome, least));
}

double IslandHeightModel::mainIslandHeight(const Content &content, double notchHeight, double available)
{
    return chromeHeight(content, notchHeight) + contentBodyHeight(content, notchHeight, available);
}
