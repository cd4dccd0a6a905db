#pragma once

#include "Companion/HudChatPlacement.h"

/// The origins that a thrown head passes, equally spaced in time.
struct HudThrowPath
{
    HudChatPlacement::ScreenEdge edge; ///< where it comes to rest
    QList<QPointF> samples;
    double sampleDt; ///< seconds

    /// Both are empty for a throw that is too slow. `bounds` limits the origin; y grows upwards.
    static std::optional<HudThrowPath> straight(QPointF origin, QPointF velocity, const Frame &bounds);
    static std::optional<HudThrowPath> bouncing(QPointF origin, QPointF velocity, const Frame &bounds);

    double duration() const { return sampleDt * double(samples.size() - 1); }
    /// `u` runs from 0 to 1.
    QPointF origin(double u) const;
};
