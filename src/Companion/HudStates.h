#pragma once

#include <QPointF>

/// What the companion's head is doing, in the user's hand or by itself.
enum class HudMotion { Idle, Armed, Dragging, Throwing, Hopping };

struct HudMotionMachine
{
    HudMotion state = HudMotion::Idle;
    QPointF mouse, head; ///< the places of pointer and head at the press

    bool isHeld() const { return state == HudMotion::Armed || state == HudMotion::Dragging; }
    bool isFlying() const { return state == HudMotion::Throwing || state == HudMotion::Hopping; }
};

/// `isDocked` is kept while the head is hidden.
struct HudDockState
{
    bool isHidden = true;
    bool isDocked = false; ///< the island shows the face in its place
};

enum class HudChatMode { Collapsed, Expanded, ExpandedFocused };
enum class CompanionFlightPhase { Home, Docked, FlyingHome };
enum class CompanionFlightNotchSide { Left, Right };
