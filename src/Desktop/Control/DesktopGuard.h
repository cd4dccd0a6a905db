#pragma once

#include "Desktop/MacActionResult.h"

struct DesktopScene;

/// What a tool says when it may not touch the desktop.
struct DesktopGuard
{
    QStringView action;
    QStringView trustRecovery = u"Enable Accessibility for Brillhaven";
    QStringView trustDetail = u"Accessibility required.";
    QStringView sensitiveRecovery = u"Switch apps or enable sensitive desktop control.";

    std::optional<MacActionResult> refusal(const DesktopScene &scene) const;
};
