#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>

struct DesktopScene;

/// A tool that works the desktop, and what it says when it may not or cannot.
struct DesktopGuard
{
    QStringView action;
    QStringView trustRecovery = u"Enable Accessibility for Brillhaven";
    QStringView trustDetail = u"Accessibility required.";
    QStringView sensitiveRecovery = u"Switch apps or enable sensitive desktop control.";

    MacActionResult failed(const QString &detail, const std::optional<QString> &recovery = {}) const;
    /// For an action that may or may not have happened.
    MacActionResult unsure(const QString &detail) const;
    std::optional<MacActionResult> refusal(const DesktopScene &scene) const;
    /// What the tool says when it found nothing because the program hangs or shows no window.
    static QCoro::Task<std::optional<MacActionResult>> silence(QString action, QString app);
};
