#include "Dictation/Input/TextInjector.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Target = TextInjector::Target;

/// Many programs of this desktop have no identifier; they must not lose their text to a terminal for that.
static bool isUsable(const Target &app)
{
    const Platform &platform = Platform::current();
    if (!app || app->pid == QCoreApplication::applicationPid() || !platform.processes->isAlive(app->pid))
        return false;
    const QString &identifier = app->bundleIdentifier;
    return identifier.isEmpty() || (identifier != "dev.tarrowind.app"_L1 && identifier != platform.bundle.identifier);
}

static bool isTerminal(const RunningApplication &app)
{
    return InsertTargetPolicy::looksLikeTerminal(app.bundleIdentifier, app.name);
}

/// A terminal if one runs, else any.
static Target lastResort()
{
    QList<RunningApplication> apps = Platform::current().applications->withWindows();
    apps.removeIf(std::not_fn(isUsable));
    auto found = std::ranges::find_if(apps, InsertTargetPolicy::isKnownTerminal, &RunningApplication::bundleIdentifier);
    if (found == apps.end())
        found = std::ranges::find_if(apps, isTerminal);
    if (found != apps.end())
        return *found;
    return apps.isEmpty() ? Target() : apps.constFirst();
}

static Target fromTheDesktop(const Target &current)
{
    if (const Target front = Platform::current().applications->frontmost(); isUsable(front))
        return front;
    return isUsable(current) ? current : lastResort();
}

QCoro::Task<> TextInjector::chooseTarget(std::function<Target()> choose)
{
    const std::stop_token stop = m_choice.renew();
    m_isChoosing = true;
    const Target chosen = co_await Background::ResultOf(choose);
    if (stop.stop_requested())
        co_return;
    m_isChoosing = false;
    m_targetApp = chosen;
}

QCoro::Task<> TextInjector::preferTarget(int pid)
{
    return chooseTarget([pid, current = m_targetApp] {
        for (const RunningApplication &app : Platform::current().applications->withWindows()) {
            if (app.pid == pid && isUsable(app))
                return Target(app);
        }
        return current;
    });
}

void TextInjector::preferTarget(const RunningApplication &app)
{
    if (!isUsable(app))
        return;
    m_isChoosing = false;
    m_targetApp = app;
    m_choice.stop();
}

QCoro::Task<> TextInjector::rememberTargetApp()
{
    return chooseTarget([current = m_targetApp] { return fromTheDesktop(current); });
}

QCoro::Task<> TextInjector::ensurePasteTarget()
{
    const std::stop_token stop = m_life.token();
    while (!stop.stop_requested() && m_isChoosing)
        co_await Platform::current().clock->sleep(2ms);
    if (!stop.stop_requested() && !isUsable(m_targetApp))
        co_await rememberTargetApp();
}

bool TextInjector::isTerminalTarget(const Target &app) const
{
    const Target &meant = app ? app : m_targetApp;
    return meant && isTerminal(*meant);
}
