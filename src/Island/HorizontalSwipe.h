#pragma once

#include <QPointF>

#include <chrono>
#include <optional>

/// Tells a swipe to the side from scrolling, once for each gesture.
class HorizontalSwipe
{
public:
    enum class Direction { Forward, Backward };

    std::optional<Direction> scroll(QPointF delta, Qt::ScrollPhase phase, std::chrono::milliseconds now);

private:
    QPointF m_travel;
    std::chrono::milliseconds m_scrolledAt{};
    std::optional<std::chrono::milliseconds> m_firedAt;
};
