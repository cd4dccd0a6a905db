/*
 * Builds the answers a desktop tool gives when it is refused, fails or can't tell whether it
 * acted. `failed`, `unsure` and `refusal` put the guard's own `action` into the result; `silence`
 * is static and takes the action's name instead. A tool asks `refusal` before it reads anything,
 * and `silence` only after a reading came back empty, to learn whether the program itself is the
 * reason.
 */
#include "Desktop/Control/DesktopGuard.h"

#include "Desktop/AccessibilityGate.h"
#include "Desktop/Control/DesktopScene.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Accessibility.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

MacActionResult DesktopGuard::failed(const QString &detail, const std::optional<QString> &recovery) const
{
    return MacActionResult::failed(action.toString(), detail, recovery);
}

MacActionResult DesktopGuard::unsure(const QString &detail) const
{
    return {
        MacActionResult::Status::Partial, action.toString(), detail, {}, u"Check with mac_verify before retrying."_s};
}

// Nothing returned means that the tool may go on. The scene's own refusal comes first, so its
// recovery is the one shown when Accessibility is off as well.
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

// Nothing returned means that the program isn't to blame, so the caller words the empty result
// itself.
QCoro::Task<std::optional<MacActionResult>> DesktopGuard::silence(QString action, QString app)
{
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (!scene.target) {
        if (app.trimmed().isEmpty())
            co_return std::nullopt;
        co_return MacActionResult::failed(
            action, u"%1 has no window that can be read."_s.arg(app),
            u"Take its name, or its window's title, from list_open_windows, show it by open_app, then retry."_s);
    }
    // Two different failures come out of this: no root element at all leaves `application` empty,
    // while a root whose details have an empty role counts below as a program that doesn't answer.
    const auto application = co_await Background::ResultOf([pid = scene.target->pid] {
        const Accessibility &controls = *Platform::current().accessibility;
        const auto root = controls.application(pid);
        return root ? std::optional(controls.details({*root}).constFirst()) : std::nullopt;
    });
    if (!application) {
        co_return MacActionResult::failed(
            action, u"%1 shows none of its controls."_s.arg(scene.target->name),
            u"Show its window by open_app, then retry: a browser has none until then. If it ran before the desktop's accessibility was "
            "switched on, it shows them once it is restarted. "
            "Else the user can hold Left Ctrl and Left Super and drag a box over it: a picture of it is then in the chat."_s);
    }
    if (!application->role.isEmpty()) // it has no such controls, but does not hang
        co_return std::nullopt;
    co_return MacActionResult::failed(action, u"%1 doesn't answer."_s.arg(scene.target->name),
                                      u"It may be busy: retry. If it still doesn't, tell the user."_s);
}
