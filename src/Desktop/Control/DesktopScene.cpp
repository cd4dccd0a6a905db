#include "Desktop/Control/DesktopScene.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;

QCoro::Task<DesktopScene> DesktopScene::of(QString app)
{
    co_return co_await Background::ResultOf([app] {
        const auto front = DesktopAXService::frontApp();
        return DesktopScene{front, app.trimmed().isEmpty() ? front : DesktopAXService::resolveApp(app)};
    });
}

QString DesktopScene::frontName() const
{
    return front && !front->name.isEmpty() ? front->name : u"?"_s;
}

QString DesktopScene::frontBundle() const
{
    return front && !front->bundleIdentifier.isEmpty() ? front->bundleIdentifier : u"?"_s;
}

QString DesktopScene::targetWindow() const
{
    if (!target)
        return {};
    const QList<DesktopWindow> windows = Platform::current().windows->onScreen();
    const auto front = std::ranges::find(windows, target->pid, &DesktopWindow::ownerPid);
    static const Expression unsaved(uR"([*●•]\s?)"); // comes and goes while the user reads the card
    const QString title = front == windows.end() ? QString() : QString(front->title).remove(unsaved).trimmed();
    if (title.isEmpty() || DesktopAXPolicy::isNamedInTitle(title, target->name))
        return title.isEmpty() ? target->name : title;
    return u"%1 (%2)"_s.arg(title, target->name);
}

std::optional<QString> DesktopScene::refusal() const
{
    const bool allowSensitive = BrillhavenSettings::desktopAllowSensitiveApps();
    const auto ofFront = DesktopSafetyPolicy::blockIfSensitive(front, allowSensitive);
    return ofFront ? ofFront : DesktopSafetyPolicy::blockIfSensitive(target, allowSensitive);
}
