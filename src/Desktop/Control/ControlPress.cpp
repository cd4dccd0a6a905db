#include "Desktop/Control/ControlPress.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/MacHID.h"
#include "Desktop/Control/MeantControl.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using enum ControlPress::Outcome;

namespace {

constexpr auto lookInterval = 50ms;
constexpr int mostLooks = 20;
constexpr int mostPlaces = 4;

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

Clock::Sleep pause(Clock::Duration delay)
{
    return Platform::current().clock->sleep(delay);
}

QCoro::Task<AccessibleDetails> detailsOf(AccessibleElement element)
{
    co_return co_await Background::ResultOf([element] { return controls().details({element}).constFirst(); });
}

/// True once the window lies in front. The keyboard may stay where the user writes.
QCoro::Task<bool> raise(DesktopWindow window)
{
    Windows &windows = *Platform::current().windows;
    if (windows.active() == window.id)
        co_return true;
    windows.activate(window.id);
    for (int look = 0; look < mostLooks && windows.active() != window.id; ++look)
        co_await pause(lookInterval);
    const auto front = DesktopAXPolicy::windowOf(windows.all(), window.ownerPid, {});
    co_return windows.active() == window.id || (front && front->id == window.id);
}

QCoro::Task<bool> becomesActive(AccessibleElement window)
{
    for (int look = 0; look < mostLooks; ++look) {
        if ((co_await detailsOf(window)).isActive)
            co_return true;
        co_await pause(lookInterval);
    }
    co_return false;
}

/// The control's window, once the user pauses in typing.
QCoro::Task<std::optional<DesktopWindow>> windowInPause(Match match, std::stop_token stop)
{
    KeyFocus &user = KeyFocus::shared();
    std::optional<DesktopWindow> window;
    do {
        co_await ControlPress::waitForPause(match, stop);
        co_await user.letUserAct(stop);
        user.noteUserAgain();
        window = co_await ControlPress::windowOf(match);
    } while (user.hasUserActed() && !stop.stop_requested());
    co_return window;
}

/// LibreOffice hides a dialog while the user is in another document.
QCoro::Task<bool> isInHiddenDialog(Match match)
{
    co_return co_await Background::ResultOf([match] {
        return controls().isOfLibreOffice(match.element) && !controls().details({match.window}).constFirst().isShowing;
    });
}

/// False if another window of that program may still lie above the control's.
QCoro::Task<bool> bringToFront(Match match, std::optional<DesktopWindow> window, std::stop_token stop)
{
    if (stop.stop_requested())
        co_return false;
    if (!window)
        co_return true;
    const bool isHidden = co_await isInHiddenDialog(match); // then `window` is the other document's
    QList<DesktopWindow> possible = Platform::current().windows->all();
    possible.removeIf([&window, isHidden](const DesktopWindow &other) {
        return other.ownerPid != window->ownerPid || other.layer != 0 || (other.title == window->title) == isHidden;
    });
    if (!isHidden && possible.size() < 2)
        co_return co_await raise(*window);
    // Only their program knows which of these windows has the control, and tells it of the window that has the
    // keyboard.
    for (const DesktopWindow &each : std::as_const(possible)) {
        if (co_await raise(each) && co_await becomesActive(match.window))
            co_return true;
    }
    co_return false;
}

QCoro::Task<bool> bringToFront(Match match, std::stop_token stop)
{
    const auto window = co_await windowInPause(match, stop);
    co_return co_await bringToFront(match, window, stop);
}

bool isInMenuBar(const AccessibleElement &menu)
{
    const QList<AccessibleDetails> boxes = controls().details(controls().boxesAround(menu));
    const auto outer = std::ranges::find_if_not(
        boxes, [](const AccessibleDetails &box) { return Text::isAmong(box.role, {u"AXMenu", u"AXMenuItem"}); });
    return outer != boxes.end() && outer->role == "AXMenuBar"_L1;
}

bool hasKeys(int pid)
{
    const Windows &windows = *Platform::current().windows;
    const QList<DesktopWindow> all = windows.all();
    const auto active = std::ranges::find(all, windows.active(), &DesktopWindow::id);
    return active != all.end() && active->ownerPid == pid;
}

/// A list may have closed since its row was found.
QCoro::Task<bool> isInClosedList(Match row)
{
    if (!Text::isAmong(row.node.role, {u"AXRow", u"AXCell"}))
        co_return false;
    co_return co_await Background::ResultOf([row] {
        const QList<AccessibleElement> boxes = controls().boxesAround(row.element);
        const QList<AccessibleDetails> details = controls().details({row.element, boxes.value(0)});
        return !boxes.isEmpty() && DesktopAXPolicy::isHiddenBy(details.last(), details.first(), row.isInPage);
    });
}

enum class Showing { No, Yes };

QCoro::Task<bool> becomes(AccessibleElement element, Showing showing)
{
    for (int look = 0; look < (showing == Showing::Yes ? mostLooks : 6); ++look) {
        const AccessibleDetails now = co_await detailsOf(element);
        const bool isShowing = now.isShowing && !now.role.isEmpty(); // some menus end as they close
        if (isShowing == (showing == Showing::Yes))
            co_return true;
        co_await pause(lookInterval);
    }
    co_return false;
}

/// True if all are open.
QCoro::Task<bool> openMenus(QList<AccessibleElement> menus, AccessibleElement item, std::stop_token stop)
{
    for (qsizetype level = 0; level < menus.size() && !stop.stop_requested(); ++level) {
        const AccessibleElement menu = menus[level], next = menus.value(level + 1, item);
        const auto isOpened = co_await Background::ResultOf([menu, next] {
            return controls().details({next}).constFirst().isShowing ? std::optional(true) : controls().press(menu);
        });
        if (!isOpened.value_or(false) || !co_await becomes(next, Showing::Yes))
            co_return false;
    }
    co_return !stop.stop_requested();
}

/// Most menus close by themselves. An open one has the keyboard, unless a dialog or the user's next window has taken
/// it: Escape would cancel something else there.
QCoro::Task<> closeMenus(QList<AccessibleElement> menus, AccessibleElement item, WindowId window)
{
    for (; !menus.isEmpty(); item = menus.takeLast()) { // the title in a menu bar stays in view
        if (co_await becomes(item, Showing::No))
            continue;
        if (Platform::current().windows->active() != window || !Platform::current().keys->postChord({Key::escape}))
            co_return;
    }
}

/// For a click. Then the pointer is back where the user had it, unless he has moved it.
class BorrowedPointer
{
public:
    BorrowedPointer() { KeyFocus::shared().setPointing(true); }
    ~BorrowedPointer()
    {
        if (m_users && m_keys.pointer() == m_at)
            std::ignore = m_keys.movePointer(*m_users);
        KeyFocus::shared().setPointing(false);
    }
    Q_DISABLE_COPY_MOVE(BorrowedPointer)

    bool pointAt(QPointF at, int pid)
    {
        m_at = at.toPoint();
        return MacHID::pointAt(at, pid);
    }

private:
    Keys &m_keys = *Platform::current().keys;
    std::optional<QPoint> m_users = m_keys.pointer();
    QPoint m_at;
};

} // namespace

QCoro::Task<std::optional<DesktopWindow>> ControlPress::windowOf(Match match)
{
    const AccessibleDetails frame = co_await detailsOf(match.window);
    co_return DesktopAXPolicy::windowOf(Platform::current().windows->all(), match.pid, frame.title);
}

QCoro::Task<bool> ControlPress::click(Match match, std::stop_token stop)
{
    if (!co_await bringToFront(match, stop))
        co_return false;
    std::optional<BorrowedPointer> pointer;
    std::optional<QPointF> pointed; // a place is sure once the pointer rests there
    for (int place = 0; place <= mostPlaces; ++place) {
        const AccessibleDetails now = co_await detailsOf(match.element);
        const auto frame =
            co_await Background::ResultOf([element = match.element] { return controls().placeToClick(element); });
        if (stop.stop_requested() || !now.isShowing || !now.isEnabled || !frame || frame->isEmpty()
            || DesktopAXPolicy::isWindow(now.role))
            co_return false;
        if (KeyFocus::shared().hasUserActed()) { // the click would take the keys from him
            pointer.reset();
            co_return co_await click(match, stop);
        }
        const bool isStill = pointed && frame->contains(*pointed);
        if (isStill && !co_await Background::ResultOf([element = match.element, at = pointed->toPoint()] {
                return controls().isCoveredAt(element, at);
            })) {
            const bool isClicked =
                !co_await isInClosedList(match) && co_await MacHID::click(*pointed, match.pid, 1, stop);
            co_await pause(lookInterval);
            if (!isClicked && KeyFocus::shared().hasUserActed()) { // his window may lie above it again
                pointer.reset();
                co_return co_await click(match, stop);
            }
            co_return isClicked;
        }
        pointed = frame->center();
        if (!pointer)
            pointer.emplace();
        if (!pointer->pointAt(*pointed, match.pid))
            co_return false;
        co_await pause(lookInterval);
    }
    co_return false;
}

/// False unless the control then has the keyboard.
static QCoro::Task<bool> focusInFront(Match match, std::optional<DesktopWindow> window, std::stop_token stop)
{
    if (!co_await bringToFront(match, window, stop))
        co_return false;
    MacHID::resignBrillhavenFocus();
    for (int look = 0; look < mostLooks && !hasKeys(match.pid) && !KeyFocus::shared().hasUserActed(); ++look)
        co_await pause(lookInterval);
    const AccessibleDetails now = co_await detailsOf(match.element);
    if (stop.stop_requested() || !hasKeys(match.pid) || !now.isEnabled || KeyFocus::shared().hasUserActed())
        co_return false;
    // A busy program may not answer in time, and follow all the same.
    co_await Background::ResultOf([element = match.element] { return controls().focus(element); });
    for (int look = 0; look < mostLooks; ++look) {
        // A page scrolls to the field at once, a sheet to the cell only when there is a letter.
        if (co_await ControlPress::isFocused(match))
            co_return now.role == "AXCell"_L1 || co_await becomes(match.element, Showing::Yes);
        co_await pause(lookInterval);
    }
    co_return false;
}

/// LibreOffice has letters for one of its windows, and some presses in it, go to the one used last.
static QCoro::Task<bool> wouldOtherGetLetters(Match match, DesktopWindow window)
{
    const bool isOfOffice =
        co_await Background::ResultOf([element = match.element] { return controls().isOfLibreOffice(element); });
    const QList<DesktopWindow> all = Platform::current().windows->all();
    const auto usedLast = DesktopAXPolicy::windowOf(all, window.ownerPid, {});
    // His window may lie behind for now, if this one has just been brought to the front.
    const bool isUserInOther = std::ranges::any_of(all, [&](const DesktopWindow &other) {
        return other.ownerPid == window.ownerPid && !KeyFocus::shared().isUserElsewhere(other.id);
    });
    co_return isOfOffice && (isUserInOther || !usedLast || usedLast->id != window.id);
}

/// None if the user writes in no other window, or if the control can't be reached behind that.
static QCoro::Task<std::optional<quint32>> focusBehind(Match match, std::optional<DesktopWindow> window,
                                                       std::stop_token stop)
{
    KeyFocus &user = KeyFocus::shared();
    if (!window || !user.isUserElsewhere(window->id) || stop.stop_requested())
        co_return std::nullopt;
    if (co_await wouldOtherGetLetters(match, *window)) {
        co_await user.pauseInTyping(stop, KeyFocus::longPause);
        co_return std::nullopt;
    }
    const QList<DesktopWindow> shown = Platform::current().windows->onScreen();
    if (std::ranges::find(shown, window->id, &DesktopWindow::id) == shown.end())
        co_return std::nullopt;
    const bool isFocused =
        co_await Background::ResultOf([element = match.element] { return controls().focus(element); });
    co_await ControlPress::letUserWriteOn(match);
    co_return isFocused ? std::optional(window->id) : std::nullopt;
}

QCoro::Task<std::optional<ControlPress::Reached>> ControlPress::focus(Match match, std::stop_token stop, Where where)
{
    std::optional<DesktopWindow> window;
    do { // anew if the user turns to another window now: this one would come to the front of that
        window = co_await windowInPause(match, stop);
        if ((co_await detailsOf(match.element)).role.isEmpty())
            co_return std::nullopt;
        const auto behind = where == Where::InFront ? std::nullopt : co_await focusBehind(match, window, stop);
        if (behind)
            co_return Reached{behind};
    } while (KeyFocus::shared().hasUserActed() && !stop.stop_requested());
    co_return co_await focusInFront(match, window, stop) ? std::optional(Reached()) : std::nullopt;
}

QCoro::Task<> ControlPress::showIfBehindOther(Match match, std::stop_token stop)
{
    const auto window = co_await windowOf(match);
    const bool isBehind = window && KeyFocus::shared().isUserElsewhere(window->id);
    if ((isBehind && co_await wouldOtherGetLetters(match, *window)) || co_await isInHiddenDialog(match)) {
        co_await bringToFront(match, stop);
        if (KeyFocus::shared().hasUserActed() && !stop.stop_requested()) // then he has his own in front again
            co_await showIfBehindOther(match, stop);
    }
}

QCoro::Task<> ControlPress::waitForPause(Match match, std::stop_token stop)
{
    co_await KeyFocus::shared().pauseInTyping(stop);
    co_await waitForPauseThere(match, stop);
}

QCoro::Task<> ControlPress::waitForPauseThere(Match match, std::stop_token stop)
{
    KeyFocus &user = KeyFocus::shared();
    const auto window = co_await windowOf(match);
    if (window && user.isUserWritingIn(window->id))
        co_await user.pauseInTyping(stop, KeyFocus::longPause);
}

QCoro::Task<> ControlPress::holdKeys(Match match)
{
    const auto window = co_await windowOf(match);
    if (!window || KeyFocus::shared().isUserElsewhere(window->id))
        co_return;
    KeyFocus::shared().holdKeys(window->id);
    co_await Platform::current().clock->sleep(50ms); // a busy program has yet to see his last key, as "Return"
}

QCoro::Task<bool> ControlPress::mayMoveFocus(Match match, std::stop_token stop)
{
    const KeyFocus &user = KeyFocus::shared();
    if (!user.hasUserActed())
        co_return true;
    const auto window = co_await windowOf(match);
    co_await KeyFocus::shared().letUserAct(stop);
    co_return window && user.isUserElsewhere(window->id);
}

QCoro::Task<> ControlPress::letUserWriteOn(Match match)
{
    const auto window = co_await windowOf(match);
    KeyFocus &user = KeyFocus::shared();
    for (int look = 0; look < 20 && window && user.isUserElsewhere(window->id); ++look) {
        user.writeOn();
        co_await pause(10ms);
    }
}

QCoro::Task<bool> ControlPress::isFocused(Match match)
{
    const bool isItsFocus = co_await Background::ResultOf([match] { // a sheet names itself as focused, not its cell
        const auto focused = controls().focusedElement(match.pid);
        return controls().details({match.element}).constFirst().isFocused || focused == match.element
            || (focused && controls().boxesAround(*focused).contains(match.element));
    });
    const auto window = co_await windowOf(match);
    const WindowId active = Platform::current().windows->active();
    co_return active == (window ? window->id : 0) && isItsFocus;
}

/// An open menu takes the keys from a user who writes, in whatever window: his letters would choose in it. None if the
/// item wants it open, as LibreOffice's for dialogs do.
static QCoro::Task<std::optional<ControlPress::Outcome>> pressInClosedMenu(Match item, std::stop_token stop)
{
    co_await ControlPress::showIfBehindOther(item, stop);
    co_return co_await Background::ResultOf([element = item.element, stop]() -> std::optional<ControlPress::Outcome> {
        const AccessibleDetails now = controls().details({element}).constFirst();
        const bool isReady = now.isEnabled && !DesktopAXPolicy::opensDialog(now.title);
        if (!isReady || stop.stop_requested() || controls().isSilencedByPress(element))
            return {};
        const auto isPressed = controls().press(element);
        return isPressed == false ? std::nullopt : std::optional(isPressed ? Pressed : NoAnswer);
    });
}

QCoro::Task<ControlPress::Outcome> ControlPress::press(Match match, std::stop_token stop)
{
    KeyFocus::shared().noteProgram(match.pid);
    const AccessibleElement element = match.element;
    const auto menus = co_await Background::ResultOf([element] { return controls().closedMenus(element); });
    if (const auto outcome = menus.isEmpty() ? std::nullopt : co_await pressInClosedMenu(match, stop))
        co_return *outcome;
    bool isWithinReach = match.isShowing;
    // Browsers drop no list down while another window has the keyboard.
    if (!menus.isEmpty() || match.node.role == "AXComboBox"_L1)
        co_await bringToFront(match, stop);
    else
        co_await showIfBehindOther(match, stop);
    if (!menus.isEmpty() && !stop.stop_requested())
        isWithinReach = co_await openMenus(menus, element, stop);

    const WindowId window = Platform::current().windows->active();
    // Programs enable a menu's items only as it opens, and toolkits report success for one that is greyed out.
    AccessibleDetails now = co_await detailsOf(element);
    for (int look = 0; look < 10 && menus.isEmpty() && !now.isEnabled && !stop.stop_requested(); ++look) {
        co_await pause(100ms); // after other cells have been selected, LibreOffice takes that long
        now = co_await detailsOf(element);
    }
    Outcome outcome = now.isEnabled ? Refused : Disabled;
    if (now.isEnabled && !stop.stop_requested()) {
        const bool isSilenced =
            co_await Background::ResultOf([element] { return controls().isSilencedByPress(element); });
        const bool isClicked = isSilenced && isWithinReach && co_await click(match, stop);
        const auto isPressed = co_await Background::ResultOf([element, isClicked, stop] {
            return isClicked || stop.stop_requested() ? std::optional(false) : controls().press(element);
        });
        if (isClicked)
            outcome = Clicked;
        else if (!isPressed)
            outcome = NoAnswer;
        else if (*isPressed)
            outcome = Pressed;
        else if (isWithinReach && co_await click(match, stop))
            outcome = Clicked;
        else if (!isWithinReach && now.role == "AXCell"_L1
                 && co_await Background::ResultOf([element] { return !MeantControl::sheetOf(element).isEmpty(); })
                 && co_await focus(match, stop, Where::InFront)) {
            outcome = Pressed;
            // LibreOffice scrolls to the cell by the first keys: the user sees what is deleted next. The second unmark all
            // others, as a click does.
            Keys &keys = *Platform::current().keys;
            std::ignore =
                keys.postChord({Key::leftControl, Key::backspace}) && keys.postChord({Key::leftShift, Key::backspace});
        }
    }
    co_await closeMenus(menus, element, window);
    if (outcome == Refused && (co_await detailsOf(element)).role.isEmpty())
        co_return Gone;
    co_return outcome;
}

QStringList ControlPress::itemsOf(const AccessibleElement &menu)
{
    constexpr int most = 40;
    const int count = std::min(controls().details({menu}).constFirst().childCount, most);
    const QList<AccessibleElement> parts = controls().someChildren(menu, 0, count);
    QStringList items;
    for (const AccessibleDetails &item : controls().details(parts)) {
        if (count == 1 && item.role == "AXMenu"_L1 && item.title.isEmpty()) // Qt has a box between them
            return itemsOf(parts.constFirst());
        if (!item.title.isEmpty())
            items << item.title;
    }
    return items;
}

QCoro::Task<std::optional<QStringList>> ControlPress::lookInto(Match menu, std::stop_token stop)
{
    const AccessibleElement element = menu.element;
    if (!co_await Background::ResultOf([element] { return isInMenuBar(element); }))
        co_return std::nullopt;
    const auto read = [element] { return itemsOf(element); };
    QStringList items = co_await Background::ResultOf(read);
    if (!items.isEmpty())
        co_return items;
    // Firefox fills a menu as it opens for the first time.
    if (co_await press(menu, stop) != Pressed)
        co_return QStringList();
    for (int look = 0; look < mostLooks && items.isEmpty(); ++look) {
        co_await pause(lookInterval);
        items = co_await Background::ResultOf(read);
    }
    const auto shown = co_await Background::ResultOf([element] { // one part in each menu, the innermost first
        QList<AccessibleElement> parts = controls().someChildren(element, 0, 1);
        AccessibleElement part = element;
        for (const AccessibleElement &box : controls().boxesAround(element)) {
            if (controls().details({box}).constFirst().role == "AXMenuBar"_L1)
                break;
            parts << std::exchange(part, box);
        }
        return parts;
    });
    const auto window = co_await windowOf(menu);
    for (const AccessibleElement &part : shown) {
        // Twice, if the innermost menu has none that tells whether it is open.
        for (int tries = 0; tries < 2 && window && (co_await detailsOf(part)).isShowing; ++tries) {
            std::ignore = Platform::current().keys->postChordTo(window->id, {Key::escape});
            co_await becomes(part, Showing::No);
        }
    }
    co_return items;
}
