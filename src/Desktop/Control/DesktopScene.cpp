#include "Desktop/Control/DesktopScene.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QCoro::Task<DesktopScene> DesktopScene::of(QString app)
{
    const auto look = [app] {
        const auto front = DesktopAXService::frontApp();
        return DesktopScene{front, app.trimmed().isEmpty() ? front : DesktopAXService::resolveApp(app)};
    };
    DesktopScene scene = co_await Background::ResultOf(look);
    while (!scene.target && !app.trimmed().isEmpty() && KeyFocus::shared().isSoonAfterOpening()) {
        co_await Platform::current().clock->sleep(200ms);
        scene = co_await Background::ResultOf(look);
    }
    co_return scene;
}

QString DesktopScene::frontName() const
{
    return front && !front->name.isEmpty() ? front->name : u"?"_s;
}

QString DesktopScene::frontBundle() const
{
    return front && !front->bundleIdentifier.isEmpty() ? front->bundleIdentifier : u"?"_s;
}

QString DesktopScene::windowName(const QString &title) const
{
    if (!target)
        return {};
    const auto window = DesktopAXPolicy::windowOf(Platform::current().windows->all(), target->pid, title);
    // The window may have another title by now.
    const QString name = window && window->title.startsWith(title) ? window->title : title;
    if (name.isEmpty())
        return target->name;
    // The target has the name of its front window's program, but LibreOffice shows several from one process.
    const QString program = window ? QString(window->ownerName).replace(u'-', u' ') : QString();
    const bool isNamed =
        DesktopAXPolicy::isNamedInTitle(name, target->name) || DesktopAXPolicy::isNamedInTitle(name, program);
    return isNamed ? name : u"%1 (%2)"_s.arg(name, target->name);
}

std::optional<QString> DesktopScene::refusal() const
{
    const bool allowSensitive = BrillhavenSettings::desktopAllowSensitiveApps();
    const auto ofFront = DesktopSafetyPolicy::blockIfSensitive(front, allowSensitive);
    return ofFront ? ofFront : DesktopSafetyPolicy::blockIfSensitive(target, allowSensitive);
}
