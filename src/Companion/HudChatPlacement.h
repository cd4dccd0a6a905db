#pragma once

#include "Platform/Facilities/Screens.h"

#include <QSizeF>

/// Where the companion's head may stand, and where its bubble goes.
namespace HudChatPlacement {

inline constexpr double edgeInset = 16;
inline constexpr double faceInset = 3;

enum class Side { Right, Left, Above, Below };
enum class ScreenEdge { Left, Right, Top, Bottom };

/// The screen that has the head's centre.
std::optional<Screen> screenForHead(const Frame &head, const QList<Screen> &screens);
/// The saved place if a screen has it, else the middle of the main screen's right edge: desktops show notifications in
/// the corners, and their panels along the other edges.
QPointF homeOrigin(std::optional<QPointF> saved, double diameter, const QList<Screen> &screens);
/// All origins at which something of that size keeps its distance from the edges.
Frame originBounds(QSizeF size, const Frame &visibleFrame);
QPointF clamp(QPointF origin, const Frame &bounds);
/// The pointer is on the head, or nearly.
bool mouseIsOverHead(QPointF pointer, const Frame &head);

/// The one with the most room.
Side chatSide(const Frame &head, QSizeF bubble, const Frame &visibleFrame);
Frame bubbleFrame(const Frame &head, QSizeF bubble, Side side, const Frame &visibleFrame);

} // namespace HudChatPlacement
