#include "Dictation/Input/TextInjector.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Settings/HotkeySettings.h"

using namespace Qt::StringLiterals;
using Target = TextInjector::Target;

/// Whether it can take text. Many programs of this desktop have no identifier, which is no reason against them.
static bool isUsable(const Target &app)
{
    const Platform &platform = Platform::current();
    if (!app || app->pid == QCoreApplication::applicationPid() || !platform.processes->isAlive(app->pid))
        return false;
    const QString &identifier = app->bundleIdentifier;
    return identifier.isEmpty() || (identifier != "dev.tarrowind.app"_L1 && identifier != platform.bundle.identifier);
}

static Target withWindow(int pid)
{
    for (const RunningApplication &app : Platform::current().applications->withWindows()) {
        if (app.pid == pid && isUsable(app))
            return app;
    }
    return {};
}

/// The application in front. While that is this program, the user still means the one before it: `chosen`, or that of
/// the window `turnedTo` since. Any other would get the text unseen.
static Target fromTheDesktop(const Target &chosen, WindowId turnedTo)
{
    if (const Target front = Platform::current().applications->frontmost(); isUsable(front))
        return front;
    const QList<DesktopWindow> windows = turnedTo ? Platform::current().windows->all() : QList<DesktopWindow>();
    const auto window = std::ranges::find(windows, turnedTo, &DesktopWindow::id);
    if (const Target former = window == windows.end() ? Target() : withWindow(window->ownerPid))
        return former;
    return isUsable(chosen) ? chosen : Target();
}

QCoro::Task<> TextInjector::preferTarget(int pid)
{
    const std::stop_token stop = m_choice.renew();
    const Target chosen = co_await Background::ResultOf([pid] { return withWindow(pid); });
    if (!chosen || stop.stop_requested())
        co_return;
    m_targetApp = chosen;
    m_windowInUse = KeyFocus::shared().place().window;
}

QCoro::Task<TextPlace> TextInjector::rememberTargetApp()
{
    watchInput();
    m_typeKey = BrillhavenSettings::loadHotkey(Hotkey::Type).primaryKeyCode;
    const int touches = *m_touches;
    const std::stop_token stop = m_choice.renew();
    const WindowId inUse = KeyFocus::shared().place().window;
    const WindowId turnedTo = std::exchange(m_windowInUse, inUse) == inUse ? 0 : inUse;
    TextPlace place = co_await Background::ResultOf([chosen = m_targetApp, turnedTo, turns = m_turns] {
        return TextPlace::of(fromTheDesktop(chosen, turnedTo), *turns);
    });
    if (!stop.stop_requested())
        m_targetApp = place.app;
    place.touches = touches;
    co_return place;
}

QCoro::Task<TextPlace> TextInjector::confirmed(TextPlace place)
{
    const int touches = place.touches;
    if (!place.app || touches != *m_touches)
        co_return place;
    const std::stop_token stop = m_life.token();
    const auto presentPlace = [place, turns = m_turns] {
        const auto focused = place.field ? FocusedField::of(place.app->pid) : std::nullopt;
        return focused && focused->element == place.field->element ? place : TextPlace::of(place.app, *turns);
    };
    TextPlace now = co_await Background::ResultOf(presentPlace);
    now.touches = touches;
    const bool isSame = !stop.stop_requested() && touches == *m_touches && now.window == place.window;
    co_return isSame && (now.field || now.isPrompt) ? now : place;
}
