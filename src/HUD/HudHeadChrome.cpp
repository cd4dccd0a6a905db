/*
 * Draws the disc behind the companion's head and the soft light around it. paint works from back
 * to front: shadow, glow, dark ground, ring, so each layer covers part of the one before. A change
 * of glow only asks for a repaint, which then reads the colour afresh.
 */
#include "HUD/HudHeadChrome.h"

#include "Notch/Style/IslandPalette.h"

#include <QPainter>

constexpr double ringWidth = 1.5;

/// A disc whose edge is blurred over `blur` to both sides.
static void drawSoftDisc(QPainter &painter, QPointF centre, double radius, double blur, const QColor &color)
{
    // The gradient ends where the blur ends, so its stops are fractions of reach: radius 30 and
    // blur 10 give a reach of 40 and stops from 0.5 to 1.
    const double reach = radius + blur;
    QRadialGradient gradient(centre, reach);
    constexpr int steps = 8;
    for (int step = 0; step <= steps; ++step) {
        const double t = double(step) / steps;
        // The opacity falls smoothly from 1 to 0 and is one half exactly at the radius.
        gradient.setColorAt((radius - blur + 2 * blur * t) / reach,
                            IslandPalette::faded(color, 1 - t * t * (3 - 2 * t)));
    }
    painter.setBrush(gradient);
    painter.drawEllipse(centre, reach, reach);
}

HudHeadChrome::HudHeadChrome()
{
    setAntialiasing(true);
    connect(this, &HudHeadChrome::glowChanged, this, [this] { update(); });
}

void HudHeadChrome::paint(QPainter *painter)
{
    const QRectF head = boundingRect().adjusted(margin(), margin(), -margin(), -margin());
    const double radius = head.width() / 2;
    painter->setPen(Qt::NoPen);
    // The shadow reaches 4 + 10 = 14 beyond the head, which must stay within the margin of 16 or
    // it is cut off.
    drawSoftDisc(*painter, head.center() + QPointF(0, 4), radius, 10, IslandPalette::faded(Qt::black, 0.35));
    drawSoftDisc(*painter, head.center(), radius, 8, IslandPalette::faded(glow(), 0.28));
    // A dark ground for orb and face, since any window may lie beneath.
    painter->setBrush(IslandPalette::faded(IslandPalette::deepInk(), 0.9));
    painter->drawEllipse(head);

    QLinearGradient ring(head.topLeft(), head.bottomRight());
    ring.setColorAt(0, IslandPalette::faded(IslandPalette::green(), 0.55));
    ring.setColorAt(1, IslandPalette::white(0.12));
    painter->setPen(QPen(ring, ringWidth));
    painter->setBrush(Qt::NoBrush);
    // A pen paints to both sides of its path, so half its width is taken off to keep the ring
    // inside the head's edge.
    painter->drawEllipse(head.center(), radius - ringWidth / 2, radius - ringWidth / 2);
}

#include "moc_HudHeadChrome.cpp"
