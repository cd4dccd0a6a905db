#include "Platform/Linux/Terminals/KeyRoad.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/Terminals/SelectionOffer.h"
#include "Platform/Linux/X11/KeyMap.h"
#include "Platform/Linux/X11/XKeyGrabs.h"
#include "Platform/Linux/X11/XProperty.h"
#include "Platform/Platform.h"

#include <xcb/xinput.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr KeyCode insertKey = 114;
constexpr auto releaseTime = 300ms;
constexpr auto modifierTime = 2s;
constexpr auto activationTime = 1s;

static TerminalRoad::Handover nothingSince(const QString &reason)
{
    return {TerminalRoad::Handover::Nothing, reason};
}

static TerminalRoad::Handover disturbed()
{
    return nothingSince(u"the keyboard was taken, or a key or button was pressed there meanwhile"_s);
}

KeyRoad::KeyRoad(const TerminalSeat &seat, Platform &platform, MainThread mainThread)
    : m_platform(platform),
      m_mainThread(std::move(mainThread)),
      m_isXterm(seat.host == TerminalSeat::Host::Xterm),
      m_terminal(seat, *platform.windows, *platform.accessibility, Terminals::Reach::Screen)
{
}

KeyRoad::~KeyRoad()
{
    if (!m_usersWorkspace)
        return;
    xcb_ewmh_request_change_current_desktop(m_x.ewmh(), m_x.screen(), *m_usersWorkspace, XCB_CURRENT_TIME);
    m_x.catchUp(); // a connection that ends with unread events may take the last requests along
    if (m_usersWindow)
        m_platform.windows->activate(m_usersWindow);
}

bool KeyRoad::suits(const TerminalSeat &seat)
{
    return seat.host != TerminalSeat::Host::Other && seat.host != TerminalSeat::Host::Tmux;
}

TerminalRoad::Handover KeyRoad::approach()
{
    const TerminalFront front = m_terminal.find();
    m_window = front.window;
    if (front.isUsersTabShown)
        return nothingSince(u"you are using its terminal, where another tab is shown"_s);
    if (!front.isTabShown || !comesIntoView())
        return nothingSince(u"its tab could not be brought to the front"_s);
    if (!watchPresses())
        return {};
    return isProved() ? Handover{Handover::All} : disturbed();
}

/// Shows the terminal's window. If that is on another workspace, the desktop turns there for a moment, and the
/// destructor turns back.
bool KeyRoad::comesIntoView()
{
    const auto isInView = [this] { return m_x.isInView(m_window); };
    if (isInView())
        return true;
    if (!m_usersWorkspace) {
        m_usersWorkspace = XProperty(m_x, m_x.root(), m_x.ewmh()->_NET_CURRENT_DESKTOP).numbers().value(0);
        m_usersWindow = m_platform.windows->active();
    }
    m_platform.windows->activate(m_window);
    return holdsWithin(activationTime, isInView);
}

TerminalRoad::Handover KeyRoad::paste(const QByteArray &text, const IsReady &isReady)
{
    if (const Handover approached = approach(); approached.extent != Handover::All)
        return approached;
    SelectionOffer offer(m_x, *m_platform.pasteboard, m_mainThread);
    if (!offer.take())
        return nothingSince(u"the clipboard could not be kept safe"_s);
    if (!isUndisturbed())
        return disturbed();
    if (!isReady())
        return {};
    if (const Handover pressed = press({Key::leftShift, insertKey}); pressed.extent != Handover::All)
        return pressed;
    // No fresh word in the title here, as kitty takes no new title while it fetches the text.
    const auto mayHandOver = [&] { return m_terminal.stillShowsTab() && isUndisturbed() && isReady(); };
    if (offer.serve(text, m_window, mayHandOver))
        return {Handover::All};
    return isUndisturbed() ? nothingSince(u"its terminal did not take the paste"_s) : disturbed();
}

TerminalRoad::Handover KeyRoad::press(TerminalKey key, const IsReady &isReady)
{
    if (key == TerminalKey::AltReturn && m_isXterm) // xterm uses Alt+Return itself
        return nothingSince(u"only you can see whether a menu is open there, so the Return is left to you"_s);
    if (key == TerminalKey::ControlS)
        return nothingSince(u"each keyboard layout has that letter elsewhere"_s);
    if (m_window == 0) {
        if (const Handover approached = approach(); approached.extent != Handover::All)
            return approached;
    }
    if (!comesIntoView() || !isProved()) // the user may have turned to another workspace meanwhile
        return disturbed();
    const QList<KeyCode> chord = key == TerminalKey::Escape ? QList{Key::escape}
        : key == TerminalKey::Return                        ? QList{Key::enter}
                                                            : QList{Key::leftOption, Key::enter};
    return isReady() ? press(chord) : Handover();
}

bool KeyRoad::watchPresses()
{
    const auto extension =
        m_x.selectRawEvents(XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS);
    if (!extension)
        return false;
    m_x.listen(&m_x, [this, extension](const xcb_generic_event_t &event) {
        const auto &raw = reinterpret_cast<const xcb_input_raw_key_press_event_t &>(event);
        if ((event.response_type & 0x7f) != XCB_GE_GENERIC || raw.extension != *extension)
            return;
        if (raw.event_type != XCB_INPUT_RAW_KEY_PRESS || !m_ownPresses.removeOne(KeyMap::keyCode(quint8(raw.detail))))
            m_isPressed = true;
    });
    return true;
}

bool KeyRoad::isProved()
{
    return m_terminal.showsTabAfresh() && holdsWithin(releaseTime, [this] { return isKeyboardFree(); })
        && isUndisturbed();
}

/// An open menu or a locked screen has taken the keyboard, and would get the keys whatever has the focus. To find out,
/// this tries to take the keyboard for a window that isn't shown. X never grants that, so the user can go on writing.
bool KeyRoad::isKeyboardFree() const
{
    const xcb_window_t unseen = m_x.createHiddenWindow();
    const auto grab = m_x.reply(
        xcb_grab_keyboard_reply,
        xcb_grab_keyboard(m_x.xcb(), false, unseen, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
    xcb_destroy_window(m_x.xcb(), unseen);
    return grab && grab->status != XCB_GRAB_STATUS_ALREADY_GRABBED;
}

bool KeyRoad::isModifierHeld() const
{
    const auto pointer = m_x.reply(xcb_query_pointer_reply, xcb_query_pointer(m_x.xcb(), m_x.root()));
    return pointer && pointer->mask & 0xff & ~XKeyGrabs::locks;
}

bool KeyRoad::isUndisturbed()
{
    m_x.catchUp();
    // Keys that the user presses in other windows don't matter. Only if the terminal still has the focus after a moment
    // were they meant for it.
    if (std::exchange(m_isPressed, false))
        m_isDisturbed = m_isDisturbed || !holdsWithin(releaseTime, [this] { return !m_x.hasFocus(m_window); });
    return !m_isDisturbed;
}

TerminalRoad::Handover KeyRoad::press(const QList<KeyCode> &chord)
{
    // `postChordTo` lets go of the modifiers that the user holds, whose capital letters would become small ones.
    if (!holdsWithin(modifierTime, [this] { return !isModifierHeld(); }))
        return nothingSince(u"a key such as Shift or Ctrl is held down"_s);
    m_ownPresses << chord;
    return {m_platform.keys->postChordTo(m_window, chord) ? Handover::All : Handover::Nothing};
}
