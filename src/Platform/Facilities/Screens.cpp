/*
 * Converts rectangles between `Frame` and Qt, whose y axes run in opposite directions.
 */
#include "Platform/Facilities/Screens.h"

QRectF Screens::toQt(const Frame &frame) const
{
    return {origin().x() + frame.x, origin().y() - frame.maxY(), frame.width, frame.height};
}

Frame Screens::fromQt(const QRectF &rectangle) const
{
    // With an origin at y 1080, a bottom edge at 980 gives 100.
    return {rectangle.x() - origin().x(), origin().y() - rectangle.bottom(), rectangle.width(), rectangle.height()};
}

#include "moc_Screens.cpp"
