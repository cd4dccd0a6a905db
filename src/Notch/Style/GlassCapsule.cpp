/*
 * Paints the capsule in layers from the back: shadow, body, sheen and rim. They all start from one
 * frame, which is the item's bounds less shadowRoom on every side.
 */
#include "Notch/Style/GlassCapsule.h"

#include <QPainter>
#include <QPainterPath>

static QPainterPath capsule(const QRectF &frame, double grownBy = 0)
{
    const QRectF grown = frame.adjusted(-grownBy, -grownBy, grownBy, grownBy);
    QPainterPath path;
    path.addRoundedRect(grown, grown.height() / 2, grown.height() / 2);
    return path;
}

static QColor white(float opacity)
{
    return QColor::fromRgbF(1, 1, 1, opacity);
}

static QColor black(float opacity)
{
    return QColor::fromRgbF(0, 0, 0, opacity);
}

static QLinearGradient diagonal(const QRectF &frame, const QColor &first, const QColor &middle, const QColor &last)
{
    QLinearGradient gradient(frame.topLeft(), frame.bottomRight());
    gradient.setStops({{0, first}, {0.5, middle}, {1, last}});
    return gradient;
}

void GlassCapsule::paint(QPainter *painter)
{
    // The 2 left free on each side hold the shadow, which is spread by 1 and shifted down by 1 and
    // so reaches 2 below the frame.
    const QRectF frame = boundingRect() - (QMarginsF() + shadowRoom());
    // The two faint fills overlap, so the shadow is lighter in its outer ring than further in.
    for (const double spread : {1, 0})
        painter->fillPath(capsule(frame.translated(0, 1), spread), black(0.07F));
    // The fill hides most of what lies behind, as that can't be blurred.
    painter->fillPath(capsule(frame), QColor::fromRgbF(0.14F, 0.15F, 0.17F, 0.8F));
    // Plus adds the sheen's light to the body instead of covering it; the black end adds no light,
    // only opacity.
    painter->setCompositionMode(QPainter::CompositionMode_Plus);
    painter->fillPath(capsule(frame), diagonal(frame, white(0.22F), white(0.04F), black(0.06F)));
    painter->setCompositionMode(QPainter::CompositionMode_SourceOver);
    // With the path drawn in by half the pen's width of 0.5, the outer side of the line meets the
    // edge of the body.
    painter->strokePath(capsule(frame, -0.25), QPen(diagonal(frame, white(0.45F), white(0.1F), white(0.18F)), 0.5));
}

#include "moc_GlassCapsule.cpp"
