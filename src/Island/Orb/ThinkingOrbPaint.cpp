/*
 * Paints the orb's spheres and bursts with radial gradients. A sphere is built from three
 * ellipses: a shadow, the body and a small glint. A burst reuses the sphere for a swelling, fading
 * ball and for the sparks around it. Its randomness comes from the seed and the progress alone, so
 * the same arguments give the same picture. The painter's pen and brush are left changed.
 */
#include "Island/Orb/ThinkingOrbPaint.h"

#include <QPainter>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Replaces the colour's alpha rather than multiplying it, so callers work the overall strength
// into `opacity` themselves.
QColor faded(QColor color, double opacity)
{
    color.setAlphaF(float(opacity));
    return color;
}

// The gradient is taken by value, because its stops are set here before it becomes the brush.
void fill(QPainter &painter, QPointF center, QSizeF radii, QRadialGradient gradient, const QGradientStops &stops)
{
    gradient.setStops(stops);
    painter.setPen(Qt::NoPen);
    painter.setBrush(gradient);
    painter.drawEllipse(center, radii.width(), radii.height());
}

/// The next random number of `state`, from 0 to below 1 (xorshift64*).
double draw(quint64 &state)
{
    state ^= state >> 12;
    state ^= state << 25;
    state ^= state >> 27;
    return double(state * 0x2545F4914F6CDD1D % 10000) / 10000;
}

} // namespace

void ThinkingOrbPaint::sphere(QPainter &painter, QPointF center, double radius, double opacity, Emphasis emphasis)
{
    const double r = std::max(radius, 0.35);
    const double strength = std::clamp(opacity, 0.0, 1.0);
    const auto black = [strength](double part) { return faded(Qt::black, part * strength); };
    const auto white = [strength](double part) { return faded(Qt::white, part * strength); };
    const bool isAgent = emphasis == Emphasis::Agent;

    // Offset to the lower right and painted first, so that the body covers most of it.
    const QPointF shadow = center + QPointF(0.22, 0.38) * r;
    fill(painter, shadow, {1.15 * r, 0.72 * r}, {shadow, 1.4 * r},
         {{0, black(0.28)}, {0.55, black(0.1)}, {1, black(0)}});

    const QPointF highlight = center - QPointF(0.32, 0.36) * r;
    const QColor ring = isAgent ? faded(QColor::fromRgbF(0.72F, 0.82F, 1), 0.42 * strength) : white(0.28);
    // The arguments are centre, radius, focal point and focal radius. Light therefore spreads from
    // the highlight at the upper left, not from the middle.
    fill(painter, center, {r, r}, {highlight, 1.05 * r, highlight, 0.05 * r},
         {{0, white(isAgent ? 0.98 : 0.95)}, {0.35, white(isAgent ? 0.78 : 0.72)}, {0.78, ring}, {1, white(0.05)}});

    const double glint = std::max(0.28 * r, 0.2);
    fill(painter, highlight, {glint, glint}, {highlight, glint}, {{0, white(0.55)}, {1, white(0)}});
}

void ThinkingOrbPaint::explode(QPainter &painter, QPointF origin, double progress, quint64 seed)
{
    const double done = std::clamp(progress, 0.0, 1.0);
    // Motion runs ahead of fading: halfway through, `force` is about 0.19, so 81% of the spread is
    // done while `light` is still about 0.39.
    const double force = std::pow(1 - done, 2.4);
    const double light = std::pow(1 - done, 1.35);
    const double spread = 1 - force;
    sphere(painter, origin, 4.5 * spread + 1.2, 0.85 * light, Emphasis::Ambient);

    quint64 random = seed ^ quint64(1000 * done); // another seed for each frame, so that the sparks jitter
    // Zero is a fixed point of xorshift: each draw would return 0 and the sparks would lose their
    // jitter.
    if (random == 0)
        random = 0xDEADBEEF;
    constexpr int sparks = 7;
    for (int spark = 0; spark < sparks; ++spark) {
        // Sparks stand about 0.9 radians apart and shift by less than 0.45, so neighbours can't
        // change places. The order of the draws matters, since each one advances `random`.
        const double angle = 2 * std::numbers::pi * spark / sparks + 0.45 * draw(random);
        // Sparks start 2.5 from the origin and end between 10 and 14.
        const double distance = spread * (4 * draw(random) + 7.5) + 2.5;
        const double radius = 0.55 * force + 0.55 + 0.25 * draw(random);
        sphere(painter, origin + QPointF(std::cos(angle), std::sin(angle)) * distance, radius, 0.9 * light,
               Emphasis::Agent);
    }
}
