/*
 * Works out where a face looks from the mouse and the face's frame, without keeping state. Frames
 * and mouse have y growing upwards, while in the resulting gaze a positive y means down. The
 * caller passes the previous gaze and the last sent one to smoothed, which eases towards the
 * target.
 */
#include "Companion/Avatars/CompanionLookPolicy.h"

#include "Companion/Avatars/AvatarPage.h"

#include <cmath>

static QPointF clamped(QPointF point, QPointF limit)
{
    return {std::clamp(point.x(), -limit.x(), limit.x()), std::clamp(point.y(), -limit.y(), limit.y())};
}

QPointF CompanionLookPolicy::mascotLookDelta(QPointF mouse, const Frame &face, double referenceFloor)
{
    const double height = std::max(face.height, 1.0);
    const double spanX = std::max({face.width, 1.0, referenceFloor});
    const double spanY = std::max(height, referenceFloor);
    // The eyes lie 37% below the top: with maxY 200 and height 100, at 163.
    const double eyeY = face.maxY() - 0.37 * height;
    const QPointF delta((mouse.x() - face.midX()) / (spanX * 0.65), (eyeY - mouse.y()) / (spanY * 0.65));
    const double length = std::hypot(delta.x(), delta.y());
    // tanh keeps the direction and holds the length below 1: length 1 becomes about 0.76. Zero is
    // handled apart to avoid dividing by it.
    return length > 0 ? delta * (std::tanh(length) / length) : QPointF();
}

QPointF CompanionLookPolicy::target(QPointF mouse, const Frame &face, Anchor anchor)
{
    const bool isHud = anchor == Anchor::Hud;
    const double span = std::max({face.width, face.height, 40.0}) * (isHud ? 1 : 1.15);
    const QPointF delta = mouse - QPointF(face.midX(), face.midY());
    // Above a Hud face of 100 by 100, the mouse reaches the full -1 at 62 from the centre; below
    // it, 62 gives only 0.62.
    const double spanY = isHud && delta.y() > 0 ? span * 0.62 : span;
    return clamped({delta.x() / span, -delta.y() / spanY}, {1, 1});
}

QPointF CompanionLookPolicy::smoothed(QPointF gaze, QPointF target, std::optional<QPointF> lastSent, Anchor anchor)
{
    const bool isHud = anchor == Anchor::Hud;
    const QPointF share = isHud ? QPointF(0.42, 0.48) : QPointF(0.32, 0.32);
    const QPointF longestStep = isHud ? QPointF(0.18, 0.22) : QPointF(0.13, 0.13);
    const QPointF gap = target - gaze;
    const QPointF next = gaze + QPointF(share.x() * gap.x(), share.y() * gap.y());
    // From 0 towards 1 at another anchor than Hud, the share gives 0.32, but the step from the
    // last sent gaze is cut to 0.13. Without a last one, nothing is cut.
    return lastSent ? *lastSent + clamped(next - *lastSent, longestStep) : next;
}

std::optional<Frame> CompanionLookPolicy::islandFace(const Frame &panel, const Screen &screen)
{
    if (panel.width <= 40 || panel.height <= 20)
        return std::nullopt;
    const double taken = screen.frame.maxY() - screen.visibleFrame.maxY();
    // A strip of 5 or less counts as none, and 32 is used. With a strip of 24, no inset and a
    // panel reaching to 500 and 900, the card's origin is 342, 709.
    const double top = std::max(screen.topInset, taken > 5 ? taken : 32);
    constexpr QSizeF card = AvatarPage::cardSize;
    return Frame{panel.maxX() - 10 - card.width(), panel.maxY() - (top + 9) - card.height(), card.width(),
                 card.height()};
}

#include "moc_CompanionLookPolicy.cpp"
