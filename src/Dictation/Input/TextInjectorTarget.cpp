#include "Dictation/Input/TextInjector.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Settings/HotkeySettings.h"

using namespace Qt::StringLiterals;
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

static Target withWindow(int pid)
{
    for (const RunningApplication &app : Platform::current().applications->withWindows()) {
        if (app.pid == pid && isUsable(app))
            return app;
    }
    return {};
}

/// The other program's window that has the keys, or had them before ours.
static WindowId windowInUse()
{
    const KeyFocus::Place place = KeyFocus::shared().place();
    return place.overlay ? place.behind : place.window;
}

/// The one in front. While that is ours, the user still has the caret of the former one in mind: of `chosen`, unless he
/// has `turnedTo` another window since. Any other would get the text unseen.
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
    m_windowInUse = windowInUse();
}

QCoro::Task<TextPlace> TextInjector::rememberTargetApp()
{
    watchInput();
    m_typeKey = BrillhavenSettings::loadHotkey(Hotkey::Type).primaryKeyCode;
    const int touches = *m_touches;
    const std::stop_token stop = m_choice.renew();
    const WindowId inUse = windowInUse();
    const WindowId turnedTo = std::exchange(m_windowInUse, inUse) == inUse ? 0 : inUse;
    TextPlace place = co_await Background::ResultOf([chosen = m_targetApp, turnedTo, anchors = m_anchors] {
        return TextPlace::of(fromTheDesktop(chosen, turnedTo), *anchors);
    });
    if (!stop.stop_requested())
        m_targetApp = place.app;
    place.touches = touches;
    co_return place;
}

static TextPlace presentPlace(TextPlace place, const QElapsedTimer &sinceRelease, TextAnchors &anchors)
{
    if (!place.isSecret()) // its prompt may have come only after the command's Return
        place.prompt = std::max(place.prompt, place.presentPrompt());
    if (!place.field && place.isTerminal())
        return place;
    const auto isInFront = [&place] { return Platform::current().windows->active() == place.window; };
    if (isInFront())
        place.noteRelease(sinceRelease);
    const auto focused = isInFront() ? FocusedField::of(place.app->pid) : std::nullopt;
    if (!focused || (place.field && focused->atCaret().element == place.field->element))
        return place;
    const TextPlace now = TextPlace::of(place.app, anchors);
    const bool isRemoteDesktop = now.takesOnlyLetters && now.connectionsOfPress.isEmpty(); // else it was asked above
    const bool isKnown = isRemoteDesktop || (now.field && now.field->takesText());
    return isInFront() && now.window == place.window && isKnown ? now : place;
}

QCoro::Task<TextPlace> TextInjector::confirmed(TextPlace place, QElapsedTimer sinceRelease)
{
    const int touches = place.touches;
    if (!place.app || place.isCell() || touches != *m_touches)
        co_return place;
    const std::stop_token stop = m_life.token();
    TextPlace now =
        co_await Background::ResultOf([=, anchors = m_anchors] { return presentPlace(place, sinceRelease, *anchors); });
    if (stop.stop_requested() || touches != *m_touches)
        co_return place;
    now.touches = touches;
    co_return now;
}
