#include "Platform/Linux/X11/XWayBack.h"

#include "Platform/Linux/X11/KeyMap.h"

#include <poll.h>
#include <sys/socket.h>
#include <xcb/xtest.h>

using namespace std::chrono_literals;

/// LibreOffice drops a key that comes right after the focus has gone from its dialog to its document.
constexpr auto timeToTurn = 60ms;

/// Meanwhile no other program's key slips in, as that of a remote desktop, ahead of those that wait.
class Undisturbed
{
public:
    explicit Undisturbed(xcb_connection_t *xcb) : m_xcb(xcb) { xcb_grab_server(xcb); }
    ~Undisturbed() { xcb_ungrab_server(m_xcb); }
    Q_DISABLE_COPY_MOVE(Undisturbed)

private:
    xcb_connection_t *m_xcb;
};

XWayBack::~XWayBack()
{
    if (!m_xcb)
        return;
    shutdown(xcb_get_file_descriptor(m_xcb), SHUT_RDWR); // wakes the thread, which then ends
    m_thread.join();
    xcb_disconnect(m_xcb);
}

void XWayBack::open()
{
    m_xcb = xcb_connect(nullptr, nullptr);
    m_thread = std::thread([this] {
        while (!xcb_connection_has_error(m_xcb)) {
            pollfd events{xcb_get_file_descriptor(m_xcb), POLLIN, 0};
            poll(&events, 1, -1);
            const std::scoped_lock lock(m_guard);
            letKeysThrough();
        }
    });
}

void XWayBack::lead(const QList<xcb_window_t> &windows, xcb_window_t home)
{
    const std::scoped_lock lock(m_guard);
    if (m_windows == windows)
        return;
    if (!m_xcb)
        open();
    ungrab();
    if (m_windows.isEmpty()) {
        const auto focus = reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb));
        m_focus = focus ? focus->focus : xcb_window_t(XCB_NONE);
    }
    m_windows = windows;
    m_home = home;
    grab();
}

void XWayBack::hold(xcb_window_t window, bool everywhere)
{
    const std::scoped_lock lock(m_guard);
    if (!m_xcb)
        open();
    ungrab();
    m_held = window;
    m_isEverywhere = everywhere;
    grab();
}

bool XWayBack::isAnyWaiting()
{
    const std::scoped_lock lock(m_guard);
    return !m_waiting.isEmpty();
}

std::optional<XWayBack::Press> XWayBack::next()
{
    const std::scoped_lock lock(m_guard);
    if (m_waiting.isEmpty() && m_held) {
        {
            const Undisturbed server(m_xcb);
            letKeysThrough();
            if (m_waiting.isEmpty()) {
                ungrab();
                m_held = XCB_NONE;
                m_isEverywhere = false;
                grab();
            }
        }
        letKeysThrough();
    }
    return m_waiting.isEmpty() ? std::nullopt : std::optional(m_waiting.takeFirst());
}

QList<xcb_window_t> XWayBack::grabbed() const
{
    return !m_held ? m_windows : m_isEverywhere ? m_windows + QList{m_held} : QList{m_held};
}

/// It or a part of it has the focus: GTK has one for its keys, which gets that a moment later.
xcb_window_t XWayBack::focusedAmong(const QList<xcb_window_t> &windows) const
{
    const auto focus = reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb));
    xcb_window_t next = focus ? focus->focus : xcb_window_t(XCB_NONE);
    while (next > XCB_INPUT_FOCUS_POINTER_ROOT && !windows.contains(next)) {
        const auto tree = reply(xcb_query_tree_reply, xcb_query_tree(m_xcb, next));
        next = tree ? tree->parent : xcb_window_t(XCB_NONE);
    }
    return windows.contains(next) ? next : xcb_window_t(XCB_NONE);
}

/// He presses the same key just now: the server would ignore this stroke. Modifiers are let go of first.
bool XWayBack::isHeld(Stroke stroke) const
{
    const auto held = reply(xcb_query_keymap_reply, xcb_query_keymap(m_xcb));
    return stroke.isDown && !ModifierKey::of(KeyMap::keyCode(stroke.xKey)) && held
        && held->keys[stroke.xKey / 8] >> stroke.xKey % 8 & 1;
}

bool XWayBack::post(const QList<Stroke> &strokes, xcb_window_t window)
{
    const std::scoped_lock lock(m_guard);
    const xcb_window_t focused = m_held ? focusedAmong(grabbed()) : xcb_window_t(XCB_NONE);
    if (!focused || (window && window != focused))
        return false;
    constexpr int mostTries = 100;
    bool isPosted = false;
    for (int tries = 1; !isPosted; ++tries) {
        if (tries > 1) {
            letKeysThrough(); // with the server's release, too
            std::this_thread::sleep_for(5ms);
        }
        const Undisturbed server(m_xcb);
        letKeysThrough();
        if (tries < mostTries && std::ranges::any_of(strokes, [this](Stroke stroke) { return isHeld(stroke); }))
            continue;
        xcb_ungrab_key(m_xcb, XCB_GRAB_ANY, focused, XCB_MOD_MASK_ANY);
        xcb_ungrab_keyboard(m_xcb, XCB_CURRENT_TIME);
        for (const auto [xKey, isDown] : strokes)
            xcb_test_fake_input(m_xcb, isDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE, xKey, XCB_CURRENT_TIME, XCB_NONE, 0, 0,
                                0);
        grab();
        isPosted = true;
    }
    letKeysThrough();
    return true;
}

void XWayBack::grab()
{
    for (const xcb_window_t window : grabbed())
        xcb_grab_key(m_xcb, false, window, XCB_MOD_MASK_ANY, XCB_GRAB_ANY, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_SYNC);
    letKeysThrough(); // once this has answered, no key gets past
}

void XWayBack::ungrab()
{
    for (const xcb_window_t window : grabbed())
        xcb_ungrab_key(m_xcb, XCB_GRAB_ANY, window, XCB_MOD_MASK_ANY);
    if (m_held) // else this lasts until he lets go of the key
        xcb_ungrab_keyboard(m_xcb, XCB_CURRENT_TIME);
    letKeysThrough();
}

/// Afterwards no key waits, unless one has been pressed since. Whoever has sent something ends with this: xcb may read a
/// key meanwhile, of which `poll` then no longer tells, and the whole keyboard would wait.
void XWayBack::letKeysThrough()
{
    reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb)); // the events come before any answer
    while (const XReply<xcb_generic_event_t> event{xcb_poll_for_queued_event(m_xcb)}) {
        if ((event->response_type & 0x7f) != XCB_KEY_PRESS)
            continue;
        const auto &press = reinterpret_cast<const xcb_key_press_event_t &>(*event);
        if (m_held && (press.event == m_held || m_isEverywhere)) {
            // With Alt he may turn to another window. That is the window manager's, unless the keyboard is grabbed.
            const bool isModifier = ModifierKey::of(KeyMap::keyCode(press.detail));
            if (!isModifier)
                m_waiting << Press{press.detail, press.state};
            xcb_allow_events(m_xcb, isModifier ? XCB_ALLOW_REPLAY_KEYBOARD : XCB_ALLOW_ASYNC_KEYBOARD,
                             XCB_CURRENT_TIME);
            xcb_flush(m_xcb);
            continue;
        }
        const auto place = reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(m_xcb, m_focus));
        const bool isThere = place && place->map_state == XCB_MAP_STATE_VIEWABLE;
        if (const xcb_window_t window = isThere ? m_focus : m_home) {
            xcb_set_input_focus(m_xcb, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
            xcb_flush(m_xcb);
            std::this_thread::sleep_for(timeToTurn);
        }
        xcb_allow_events(m_xcb, XCB_ALLOW_REPLAY_KEYBOARD, XCB_CURRENT_TIME);
        reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb));
    }
}

XWayBack::Pause::Pause(XWayBack &way) : m_way(way), m_lock(way.m_guard)
{
    if (way.isNeeded())
        way.ungrab();
}

XWayBack::Pause::~Pause()
{
    if (m_way.isNeeded())
        m_way.grab();
}
