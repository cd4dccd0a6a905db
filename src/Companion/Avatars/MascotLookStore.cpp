#include "Companion/Avatars/MascotLookStore.h"

#include "Platform/Platform.h"

#include <cmath>

MascotLookStore &MascotLookStore::shared()
{
    return Platform::current().shared<MascotLookStore>();
}

void MascotLookStore::update(CompanionLookPolicy::Anchor anchor, QPointF gaze)
{
    if (!isTracking())
        setIsTracking(true);
    const auto limited = [](double value) { return std::isfinite(value) ? std::clamp(value, -1.0, 1.0) : 0; };
    gaze = {limited(gaze.x()), limited(gaze.y())};
    if (anchor == CompanionLookPolicy::Anchor::Hud)
        hudPoint = gaze;
    else if (anchor == CompanionLookPolicy::Anchor::Island && std::exchange(islandPoint, gaze) != gaze)
        setPoint(gaze);
}

void MascotLookStore::reset()
{
    if (!point().isNull())
        setPoint({});
    islandPoint = hudPoint = {};
    if (isTracking())
        setIsTracking(false);
}

#include "moc_MascotLookStore.cpp"
