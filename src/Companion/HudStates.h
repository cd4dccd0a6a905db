#pragma once

#include <QPointF>

/// What the head is doing, under the user's hand or on its own.
enum class HudMotion { Idle, Armed, Dragging, Throwing, Hopping };

struct HudMotionMachine
{
    HudMotion state = HudMotion::Idle;
    QPointF mouse, head; ///< where they were at the press

    bool isHeld() const { return state == HudMotion::Armed || state == HudMotion::Dragging; }
    bool isFlying() const { return state == HudMotion::Throwing || state == HudMotion::Hopping; }
};

/// A hidden head remembers whether it was docked.
struct HudDockState
{
    bool isHidden = true;
    bool isDocked = false; ///< the island shows the face in its place
};

enum class HudChatMode { Collapsed, Expanded, ExpandedFocused };
enum class CompanionFlightPhase { Home, Docked, FlyingHome };
enum class CompanionFlightNotchSide { Left, Right };
