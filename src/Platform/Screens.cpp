/*
 * Converts rectangles between a y axis that points up and Qt's, which points down. With a main
 * screen 1000 high, a `maxY` of 300 becomes a top of 700.
 */
#include "Platform/Screens.h"

QRectF Screens::toQt(const Frame &frame) const
{
    return {frame.x, main().frame.height - frame.maxY(), frame.width, frame.height};
}

Frame Screens::fromQt(const QRectF &rectangle) const
{
    return {rectangle.x(), main().frame.height - rectangle.bottom(), rectangle.width(), rectangle.height()};
}

#include "moc_Screens.cpp"
