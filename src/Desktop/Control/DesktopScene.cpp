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

/// "*plan.txt", "(3) Inbox", "Build 45%", "Film 1:07", or the turning wheel of a terminal. Other words mean another document.
static QString withoutNews(QString title)
{
    static const Expression news(uR"(^\(\d+\)|\d+([.,]\d+)?\s?%|\d+(:\d\d)+|[*•\p{So}]\s?)");
    return title.remove(news).trimmed();
}

DesktopScene::Window DesktopScene::targetWindow(const QString &title, const QString &words) const
{
    if (!target)
        return {};
    const QString lasting = withoutNews(words);
    const auto window = DesktopAXPolicy::windowOf(Platform::current().windows->all(), target->pid, title);
    if (!window || window->title.isEmpty())
        return {target->name, target->name + u'\n' + lasting};
    const bool isNamed = DesktopAXPolicy::isNamedInTitle(window->title, target->name);
    return {isNamed ? window->title : u"%1 (%2)"_s.arg(window->title, target->name),
            u"%1 %2\n%3"_s.arg(QString::number(window->id), withoutNews(window->title), lasting)};
}

std::optional<QString> DesktopScene::refusal() const
{
    const bool allowSensitive = BrillhavenSettings::desktopAllowSensitiveApps();
    const auto ofFront = DesktopSafetyPolicy::blockIfSensitive(front, allowSensitive);
    return ofFront ? ofFront : DesktopSafetyPolicy::blockIfSensitive(target, allowSensitive);
}
