#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>

struct DesktopScene;

/// What a tool says when it may not touch the desktop.
struct DesktopGuard
{
    QStringView action;
    QStringView trustRecovery = u"Enable Accessibility for Brillhaven";
    QStringView trustDetail = u"Accessibility required.";
    QStringView sensitiveRecovery = u"Switch apps or enable sensitive desktop control.";

    std::optional<MacActionResult> refusal(const DesktopScene &scene) const;
    /// What the tool says when it found nothing because the program hangs or shows no window.
    static QCoro::Task<std::optional<MacActionResult>> silence(QString action, QString app);
};
