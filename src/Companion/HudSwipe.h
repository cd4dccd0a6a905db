#pragma once

#include <QPointF>

#include <chrono>
#include <optional>

/// Two fingers that move on the touch pad while the pointer is on the head.
struct HudSwipe
{
    /// A pause of this length ends the swipe, as the desktop doesn't tell when the fingers are lifted.
    static constexpr std::chrono::milliseconds endingPause{60};

    std::chrono::milliseconds start, end;
    QPointF travel; ///< in points, y upwards

    /// In points a second; none if the fingers hardly moved.
    std::optional<QPointF> velocity() const;
};
