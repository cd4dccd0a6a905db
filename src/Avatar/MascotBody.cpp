/*
 * Builds the outline of a body shape and picks the body and ink colours of a tint. `path()` finds
 * the shape's function in a table by the enum's value and then closes the outline and sets its
 * fill rule, so the shape functions only trace an edge. Coordinates run from 0 to 100 with y
 * downwards, and each call builds its path anew.
 */
#include "Avatar/MascotBody.h"

#include <QTransform>

#include <cmath>
#include <numbers>

using std::numbers::pi;

static QPainterPath orb()
{
    QPainterPath path;
    path.addEllipse(QRectF(13.75, 13.75, 72.5, 72.5));
    return path;
}

static QPainterPath pebble()
{
    QPainterPath path({48.5, 14.5});
    path.cubicTo(68.25, 11.5, 80.75, 25.25, 85, 46.5);
    path.cubicTo(89.5, 67.25, 75, 84.25, 53.75, 86);
    path.cubicTo(31.5, 88, 14.25, 77.75, 14.25, 57);
    path.cubicTo(14.25, 35.75, 26.75, 17.5, 48.5, 14.5);
    return path;
}

/// The corners are cut as deep as by a radius of 22, but begin earlier, so that no kink shows where they meet the
/// sides.
static QPainterPath square()
{
    QPainterPath path({45, 15});
    for (const int degrees : {0, 90, 180, 270}) {
        // Turns the top right corner about (50, 50); the translation written last acts on a point
        // first. At 90 degrees (55, 15) becomes (85, 55), so the line goes down the right side
        // from (85, 45), where the first corner ended.
        const QTransform turn = QTransform().translate(50, 50).rotate(degrees).translate(-50, -50);
        path.lineTo(turn.map(QPointF(55, 15)));
        path.cubicTo(turn.map(QPointF(77.8, 15)), turn.map(QPointF(85, 22.2)), turn.map(QPointF(85, 45)));
    }
    return path;
}

static QPainterPath star()
{
    QPainterPath path({50, 10});
    // The radius swings between 40 and 26 five times per turn, clockwise from the top: an arm
    // every 36 steps. Step 18, at 36 degrees, is a dip of radius 26.
    for (int step = 1; step <= 180; ++step) {
        const double angle = 2 * pi * step / 180;
        const double radius = 33 + 7 * std::cos(5 * angle);
        path.lineTo(50 + radius * std::sin(angle), 50 - radius * std::cos(angle));
    }
    return path;
}

static QPainterPath flower()
{
    QPainterPath path({50, 16.25});
    path.cubicTo(61.25, 5, 71.25, 10.75, 72.5, 22.75);
    path.cubicTo(88.5, 20.75, 94.5, 34.25, 85.25, 45.5);
    path.cubicTo(98.25, 56.75, 90.75, 71.25, 76.75, 71);
    path.cubicTo(77.75, 87.25, 62.75, 93.25, 51.75, 83);
    path.cubicTo(39.75, 95.25, 25.25, 88, 25.5, 73.75);
    path.cubicTo(9.75, 76.5, 4, 61, 15.25, 50.5);
    path.cubicTo(3.5, 38.5, 11.5, 24.5, 26, 25.75);
    path.cubicTo(24.75, 11, 39.5, 5.25, 50, 16.25);
    return path;
}

static QPainterPath ghost()
{
    QPainterPath path({16, 79});
    path.lineTo(16, 48);
    path.cubicTo(16, 0, 84, 0, 84, 48);
    path.lineTo(84, 79);
    // Four arcs, each 17 wide, form the hem from right to left. The first runs from 84 to 67 and
    // rises to y = 71.5 midway.
    for (const double x : {67, 50, 33, 16})
        path.quadTo(x + 8.5, 64, x, 79);
    return path;
}

QPainterPath MascotBody::path(MascotAppearance::BodyShape shape)
{
    constexpr std::array outlines{orb, pebble, square, star, flower, ghost}; // in the order of `BodyShape`
    // `at` throws for a value beyond the table, so a new shape needs its entry here.
    QPainterPath path = outlines.at(size_t(shape))();
    path.closeSubpath();
    path.setFillRule(Qt::WindingFill);
    return path;
}

MascotBody::Colors MascotBody::colors(MascotAppearance::Tint tint)
{
    const auto legacy = [](float red, float green, float blue) {
        return Colors{QColor::fromRgbF(red, green, blue), QColor::fromRgbF(0.04F, 0.04F, 0.04F)};
    };
    using enum MascotAppearance::Tint;
    switch (tint) {
    // Chalk shares the colours after the switch with values that have no case.
    case Chalk: break;
    case Graphite: return {{53, 57, 54}, {238, 239, 229}};
    case Sage: return {{168, 182, 155}, {32, 38, 30}};
    case Stone: return {{180, 170, 153}, {41, 37, 31}};
    case Slate: return {{137, 157, 165}, {32, 39, 43}};
    case Mint: return legacy(0.48F, 0.91F, 0.72F);
    case Sky: return legacy(0.48F, 0.77F, 1);
    case Lavender: return legacy(0.73F, 0.64F, 1);
    case Peach: return legacy(1, 0.70F, 0.48F);
    case Rose: return legacy(1, 0.57F, 0.72F);
    case Lemon: return legacy(0.98F, 0.88F, 0.43F);
    }
    return {{222, 222, 213}, {21, 22, 20}};
}
