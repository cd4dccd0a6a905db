/*
 * Builds the island's outline and the simpler rectangle in which the pointer counts as over it.
 * The outline runs clockwise from the tip of the left flare, with its curves limited to what the
 * frame can hold.
 */
#include "Island/Panel/NotchPanelShape.h"

#include <algorithm>

QPainterPath NotchPanelShape::path(const QRectF &frame) const
{
    const double left = frame.left();
    const double right = frame.right();
    const double top = frame.top();
    // y grows downwards here, so a low frame is extended at the bottom and the top edge stays put.
    const double bottom = std::max(frame.bottom(), top + minHeight);
    // A frame of 200 by 30 with a bottomRadius of 24 gets a radius of 15, half its height.
    const double radius = std::min({(bottom - top) / 2, frame.width() / 4, bottomRadius});
    // The flare gets the height that the corner leaves, here at most 15, so the straight sides
    // never run backwards.
    const double flare = std::min(topExtension, bottom - top - radius);
    const double flarePull = 0.35 * flare;
    const double cornerPull = 0.38 * radius;

    QPainterPath outline({left - flare, top});
    outline.lineTo(right + flare, top);
    outline.cubicTo({right + flarePull, top}, {right, top + flarePull}, {right, top + flare});
    outline.lineTo(right, bottom - radius);
    outline.cubicTo({right, bottom - cornerPull}, {right - cornerPull, bottom}, {right - radius, bottom});
    outline.lineTo(left + radius, bottom);
    outline.cubicTo({left + cornerPull, bottom}, {left, bottom - cornerPull}, {left, bottom - radius});
    outline.lineTo(left, top + flare);
    outline.cubicTo({left, top + flarePull}, {left - flarePull, top}, {left - flare, top});
    outline.closeSubpath();
    return outline;
}

QRectF IslandHoverHitShape::path(const QRectF &frame) const
{
    if (expanded)
        return frame;
    // A collapsed island reacts in a band at its top, at least 1 high but never higher than the
    // frame.
    return {frame.topLeft(), QSizeF(frame.width(), std::min(frame.height(), std::max(collapsedBandHeight, 1.0)))};
}
