#include "Desktop/Control/DesktopGuard.h"

#include "Desktop/AccessibilityGate.h"
#include "Desktop/Control/DesktopScene.h"

std::optional<MacActionResult> DesktopGuard::refusal(const DesktopScene &scene) const
{
    const auto blocked = [this](const QString &detail, QStringView recovery) {
        return MacActionResult{MacActionResult::Status::Blocked, action.toString(), detail, {}, recovery.toString()};
    };
    if (const auto text = scene.refusal())
        return blocked(*text, sensitiveRecovery);
    if (!AccessibilityGate::isTrusted())
        return blocked(trustDetail.toString(), trustRecovery);
    return {};
}
