#pragma once

#include <QPointF>

/// A rectangle on the desktop as all rules count it: y grows upwards, and 0, 0 is the main screen's bottom left.
struct Frame
{
    double x = 0, y = 0, width = 0, height = 0;

    double minX() const { return x; }
    double midX() const { return x + width / 2; }
    double maxX() const { return x + width; }
    double minY() const { return y; }
    double midY() const { return y + height / 2; }
    double maxY() const { return y + height; }

    Frame grown(double margin) const { return {x - margin, y - margin, width + 2 * margin, height + 2 * margin}; }
    bool contains(QPointF point) const
    {
        return point.x() >= minX() && point.x() <= maxX() && point.y() >= minY() && point.y() <= maxY();
    }

    bool operator==(const Frame &) const = default;
};
