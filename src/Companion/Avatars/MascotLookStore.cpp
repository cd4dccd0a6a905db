/*
 * Confines incoming gazes to -1…1, keeps one for each anchor and signals real changes only. The
 * published point follows the island's gaze alone, so users of the HUD's depend on the signal.
 */
#include "Companion/Avatars/MascotLookStore.h"

#include "Platform/Platform.h"

#include <cmath>

using CompanionLookPolicy::Anchor;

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
    // The exchange stores the gaze before comparing it with the old one; None stores nothing,
    // though tracking is already on.
    if (anchor == Anchor::None || std::exchange(anchor == Anchor::Hud ? hudPoint : islandPoint, gaze) == gaze)
        return;
    if (anchor == Anchor::Island)
        setPoint(gaze);
    Q_EMIT gazeMoved(anchor);
}

void MascotLookStore::reset()
{
    if (!point().isNull())
        setPoint({});
    if (!std::exchange(islandPoint, {}).isNull())
        Q_EMIT gazeMoved(Anchor::Island);
    if (!std::exchange(hudPoint, {}).isNull())
        Q_EMIT gazeMoved(Anchor::Hud);
    if (isTracking())
        setIsTracking(false);
}

#include "moc_MascotLookStore.cpp"
