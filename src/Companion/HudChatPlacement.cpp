/*
 * Places the head and its chat bubble in coordinates whose y grows upwards. Limits are expressed
 * as bounds for the origin, already reduced by the size of the thing placed, so a plain clamp
 * keeps all of it inside. For the bubble, the side is chosen first and the frame is computed from
 * it.
 */
#include "Companion/HudChatPlacement.h"

#include <QLineF>

#include <algorithm>
#include <array>

constexpr double gap = 10;
constexpr double nearHead = 8;

std::optional<Screen> HudChatPlacement::screenForHead(const Frame &head, const QList<Screen> &screens)
{
    for (const Screen &screen : screens) {
        if (screen.frame.contains({head.midX(), head.midY()}))
            return screen;
    }
    return std::nullopt;
}

QPointF HudChatPlacement::homeOrigin(std::optional<QPointF> saved, double diameter, const QList<Screen> &screens)
{
    if (screens.isEmpty())
        return saved.value_or(QPointF());
    // The head's centre decides, so a saved place that is partly off the screen is still kept.
    if (saved && screenForHead({saved->x(), saved->y(), diameter, diameter}, screens))
        return *saved;
    const Frame &visible = screens.first().visibleFrame;
    return {visible.maxX() - edgeInset - diameter, visible.midY() - diameter / 2};
}

Frame HudChatPlacement::originBounds(QSizeF size, const Frame &visibleFrame)
{
    const Frame room = visibleFrame.grown(-edgeInset);
    // Something larger than the room gets bounds of no extent, which pins it to the lower left; a
    // negative extent would break the clamp's need for ordered limits.
    return {room.x, room.y, std::max(0.0, room.width - size.width()), std::max(0.0, room.height - size.height())};
}

QPointF HudChatPlacement::clamp(QPointF origin, const Frame &bounds)
{
    return {std::clamp(origin.x(), bounds.minX(), bounds.maxX()), std::clamp(origin.y(), bounds.minY(), bounds.maxY())};
}

bool HudChatPlacement::mouseIsOverHead(QPointF pointer, const Frame &head)
{
    return head.width > 0 && QLineF(pointer, {head.midX(), head.midY()}).length() <= head.width / 2 + nearHead;
}

HudChatPlacement::Side HudChatPlacement::chatSide(const Frame &head, QSizeF bubble, const Frame &visibleFrame)
{
    const Frame inside = visibleFrame.grown(-edgeInset);
    const std::array rooms{inside.maxX() - head.maxX() - bubble.width(), head.minX() - inside.minX() - bubble.width(),
                           inside.maxY() - head.maxY() - bubble.height(),
                           head.minY() - inside.minY() - bubble.height()};
    // Sides without enough room all count as 0, and the first of equals wins, so Right is chosen
    // if the bubble fits nowhere.
    const auto most = std::ranges::max_element(rooms, {}, [](double room) { return std::max(room, 0.0); });
    // The index becomes the Side, so the array must keep the order of the enum.
    return Side(most - rooms.begin());
}

Frame HudChatPlacement::bubbleFrame(const Frame &head, QSizeF bubble, Side side, const Frame &visibleFrame)
{
    QPointF origin(head.midX() - bubble.width() / 2, head.midY() - bubble.height() / 2);
    switch (side) {
    case Side::Right: origin.setX(head.maxX() + gap); break;
    case Side::Left: origin.setX(head.minX() - gap - bubble.width()); break;
    case Side::Above: origin.setY(head.maxY() + gap); break;
    case Side::Below: origin.setY(head.minY() - gap - bubble.height()); break;
    }
    // Staying on the screen comes last and wins over the gap, so in a tight place the bubble may
    // cover the head.
    origin = clamp(origin, originBounds(bubble, visibleFrame));
    return {origin.x(), origin.y(), bubble.width(), bubble.height()};
}
