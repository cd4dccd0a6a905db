#pragma once

#include <QRectF>

/// Turns the places that a program tells into pixels of the desktop, and back. A program that the desktop enlarges
/// counts in larger units, and GTK 4 counts from the corner of its window.
struct AtSpiGrid
{
    QPointF told, pixel; ///< one place in both counts
    double unit = 1;

    /// `told` and `pixels` are the frame of one window in both counts.
    static AtSpiGrid between(const QRectF &told, const QRectF &pixels, double scale);

    QRectF pixelsOf(const QRectF &place) const;
    QPointF toldOf(QPointF place) const { return told + (place - pixel) / unit; }
};
