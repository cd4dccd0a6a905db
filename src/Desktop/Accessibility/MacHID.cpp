#include "Desktop/Accessibility/MacHID.h"

#include "Desktop/AccessibilityGate.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void MacHID::resignBrillhavenFocus()
{
    const Platform &platform = Platform::current();
    if (!platform.applications->isActive())
        return;
    for (const DesktopWindow &window : platform.windows->onScreen()) {
        if (window.layer == 0 && window.ownerPid != QCoreApplication::applicationPid()) {
            platform.windows->activate(window.id);
            return;
        }
    }
}

bool MacHID::pointAt(QPointF at, int pid)
{
    const Platform &platform = Platform::current();
    if (!AccessibilityGate::isTrusted())
        return false;
    const QPoint pixel = at.toPoint();
    const auto way = OverlayWindow::letThroughAt(pixel); // the island may lie above the place
    return platform.windows->ownerAt(pixel) == pid && platform.keys->movePointer(pixel + QPoint(1, 0))
        && platform.keys->movePointer(pixel);
}

QCoro::Task<bool> MacHID::click(QPointF at, int pid, int count, std::stop_token stop)
{
    const Platform &platform = Platform::current();
    if (!AccessibilityGate::isTrusted())
        co_return false;
    resignBrillhavenFocus();
    // What a program says about a control's place may be wrong, and another window may lie above it.
    const auto way = OverlayWindow::letThroughAt(at.toPoint());
    const auto isTheirs = [&platform, at, pid] { return platform.windows->ownerAt(at.toPoint()) == pid; };
    if (!isTheirs() || !platform.keys->movePointer(at.toPoint()))
        co_return false;
    for (int done = 0; done < std::clamp(count, 1, 3); ++done) {
        co_await platform.clock->sleep(done == 0 ? 20ms : 80ms);
        co_await KeyFocus::shared().letUserAct(stop); // with the Shift of his capital letter it would be another click
        // The user's hand may have moved the pointer meanwhile.
        if (stop.stop_requested() || !isTheirs() || !platform.keys->movePointer(at.toPoint())
            || !platform.keys->postLeftButton(true))
            co_return false;
        co_await platform.clock->sleep(14ms);
        if (!platform.keys->postLeftButton(false))
            co_return false;
    }
    co_return true;
}

QCoro::Task<MacHID::Result> MacHID::typeText(QString text, std::stop_token stop, Select before,
                                             std::optional<quint32> behind)
{
    const Platform &platform = Platform::current();
    if (!AccessibilityGate::isTrusted())
        co_return {false, u"Accessibility required to type."_s};
    const ScreenLock &lock = ScreenLock::shared(); // a lock screen would take the text for a password
    if (lock.isOn())
        co_return {false, u"The screen is locked."_s};
    if (!behind)
        resignBrillhavenFocus();
    for (int check = 0; check < 30 && !behind && platform.applications->isActive(); ++check)
        co_await platform.clock->sleep(10ms);
    // All goes there, also if the user clicks elsewhere meanwhile.
    const WindowId window = behind.value_or(platform.windows->active());
    const auto isWithUser = [&] {
        const KeyFocus &user = KeyFocus::shared();
        return behind ? !user.isUserElsewhere(window) : user.hasUserActed() || platform.windows->active() != window;
    };
    co_await KeyFocus::shared().letUserAct(stop);
    if (isWithUser())
        co_return {false, u"Typing failed partway."_s};
    // By letter, not by the key's place: on a French keyboard that key would quit the program.
    const auto selectsAll = [&] { return platform.keys->postCharacter(U'a', {Key::leftControl}, window); };
    if ((!behind && platform.applications->isActive()) || (before == Select::All && !selectsAll()))
        co_return {false, u"No event source."_s};
    co_await platform.clock->sleep(40ms);
    if (text.isEmpty() && before == Select::All && !platform.keys->postChordTo(window, {Key::backspace}))
        co_return {false, u"No event source."_s};

    // "Return" alone would send a chat's first line, and begin a paragraph in a mail.
    const auto type = [&](char32_t character) {
        const QList<KeyCode> modifiers = character == U'\n' ? QList{Key::leftShift} : QList<KeyCode>();
        return platform.keys->postCharacter(character, modifiers, window);
    };
    // A tab would go on in the page's next field. Code keeps its shape.
    text.replace("\r\n"_L1, "\n"_L1).replace(u'\t', u"    "_s);
    char32_t last = 0;
    for (const char32_t character : text.toUcs4()) {
        if (character == last) // a busy program takes the second "l" of "will" for a held key, and drops it
            co_await platform.clock->sleep(40ms);
        last = character;
        co_await KeyFocus::shared().letUserAct(stop);
        if (stop.stop_requested() || lock.isOn() || isWithUser() || !type(character))
            co_return {false, u"Typing failed partway."_s};
        co_await platform.clock->sleep(8ms);
    }
    co_return {true, u"Typed %1 chars."_s.arg(Text::count(text))};
}
