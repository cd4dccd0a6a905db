#pragma once

#include "Platform/Cases.h"
#include "Platform/Facilities/Screens.h"

/// Where a face looks. A gaze is a point in -1…1: x grows to the right, y downwards.
namespace CompanionLookPolicy {
Q_NAMESPACE

enum class Anchor { Island, Hud, None };
Q_ENUM_NS(Anchor)
CASES(Anchor, {Island, u"island"}, {Hud, u"hud"}, {None, u"none"})

QPointF mascotLookDelta(QPointF mouse, const Frame &face, double referenceFloor);

/// The gaze with which the 3D avatar looks at the pointer.
QPointF target(QPointF mouse, const Frame &face, Anchor anchor);
/// One step towards `target`, never far from the gaze that the page was last told.
QPointF smoothed(QPointF gaze, QPointF target, std::optional<QPointF> lastSent, Anchor anchor);

/// Where the portrait is in a panel of that frame.
std::optional<Frame> islandFace(const Frame &panel, const Screen &screen);

} // namespace CompanionLookPolicy
