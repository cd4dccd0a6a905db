#pragma once

#include "Platform/Cases.h"

#include <QObject>

namespace AvatarSlots {
Q_NAMESPACE

/// The places where a face can be shown.
enum class AvatarSlot { Compact, Portrait, Settings, Hud };
Q_ENUM_NS(AvatarSlot)
CASES(AvatarSlot, {Compact, u"compact"}, {Portrait, u"portrait"}, {Settings, u"settings"}, {Hud, u"hud"})

} // namespace AvatarSlots

using AvatarSlots::AvatarSlot;

/// Why a slot's page must not run. It runs only without any reason.
enum class AvatarFreezeReason { Hidden = 1, MotionGhost = 2, Parked = 4, ThrowSlide = 8 };
Q_DECLARE_FLAGS(AvatarFreezeReasons, AvatarFreezeReason)
Q_DECLARE_OPERATORS_FOR_FLAGS(AvatarFreezeReasons)
