#pragma once

#include "Platform/Facilities/Screens.h"

#include <QSizeF>

/// Where the companion's head may stand, and where its bubble goes.
namespace HudChatPlacement {

inline constexpr double edgeInset = 16;
inline constexpr double faceInset = 3;

enum class Side { Right, Left, Above, Below };
enum class ScreenEdge { Left, Right, Top, Bottom };

/// The screen on which the head's centre lies.
std::optional<Screen> screenForHead(const Frame &head, const QList<Screen> &screens);
/// The saved place if a screen has it, else the middle of the main screen's right edge: desktops show notifications in
/// the corners, and their panels along the other edges.
QPointF homeOrigin(std::optional<QPointF> saved, double diameter, const QList<Screen> &screens);
/// The origins at which something of that size keeps its distance from the edges.
Frame originBounds(QSizeF size, const Frame &visibleFrame);
QPointF clamp(QPointF origin, const Frame &bounds);
/// Whether the pointer is on the head or close to it.
bool mouseIsOverHead(QPointF pointer, const Frame &head);

/// The side of the head with the most room for the bubble.
Side chatSide(const Frame &head, QSizeF bubble, const Frame &visibleFrame);
Frame bubbleFrame(const Frame &head, QSizeF bubble, Side side, const Frame &visibleFrame);

} // namespace HudChatPlacement
