#pragma once

#include <QRectF>

/// How a program counts places: one that the desktop enlarges in larger units, and GTK 4 from the corner of its window.
struct AtSpiGrid
{
    QPointF told, pixel; ///< one place in both counts
    double unit = 1;

    /// By a window's place in both counts.
    static AtSpiGrid between(const QRectF &told, const QRectF &pixels, double scale);

    QRectF pixelsOf(const QRectF &place) const;
    QPointF toldOf(QPointF place) const { return told + (place - pixel) / unit; }
};
