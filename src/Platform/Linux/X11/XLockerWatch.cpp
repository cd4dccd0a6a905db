#include "Platform/Linux/X11/XLockerWatch.h"

#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWindow>

#include <algorithm>
#include <chrono>
#include <span>

using namespace std::chrono_literals;

/// With a compositor, xsecurelock's window leaves a pixel free on each side.
constexpr int edges = 2;

XLockerWatch::XLockerWatch(ScreenLock &lock) : QObject(&lock), m_lock(lock)
{
    if (!m_x.isOpen())
        return;
    m_unseen = m_x.createHiddenWindow();
    connect(&m_looks, &QTimer::timeout, this, &XLockerWatch::look);
    m_x.listen(this, [this](const xcb_generic_event_t &event) { handle(event); });
    const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    xcb_change_window_attributes(m_x.xcb(), m_x.root(), XCB_CW_EVENT_MASK, &events);
    const auto tree = m_x.reply(xcb_query_tree_reply, xcb_query_tree(m_x.xcb(), m_x.root()));
    if (tree)
        for (const xcb_window_t window : std::span(xcb_query_tree_children(tree.get()), tree->children_len))
            consider(window);
}

void XLockerWatch::handle(const xcb_generic_event_t &event)
{
    const int type = event.response_type & 0x7f;
    if (type == XCB_MAP_NOTIFY)
        consider(reinterpret_cast<const xcb_map_notify_event_t &>(event).window);
    else if (type == XCB_UNMAP_NOTIFY && m_locked != 0)
        lookForAWhile();
}

void XLockerWatch::consider(xcb_window_t window)
{
    if (witnessOf(window) == 0)
        return;
    m_lockers << window;
    lookForAWhile();
}

int XLockerWatch::witnessOf(xcb_window_t window)
{
    const auto isIt = [window](const QWindow *own) { return own->handle() && own->winId() == window; };
    const auto place = m_x.reply(xcb_get_geometry_reply, xcb_get_geometry(m_x.xcb(), window));
    if (!place || std::ranges::any_of(QGuiApplication::topLevelWindows(), isIt))
        return 0;
    const auto state = m_x.reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(m_x.xcb(), window));
    if (!state || !state->override_redirect || state->map_state != XCB_MAP_STATE_VIEWABLE)
        return 0;
    const bool isDrawn = state->_class == XCB_WINDOW_CLASS_INPUT_OUTPUT;
    const bool isXtrlock = !isDrawn && place->x == 0 && place->y == 0; // a single pixel
    const auto isCovered = [&place](const QScreen *screen) {
        const QSizeF size = QSizeF(screen->size()) * screen->devicePixelRatio();
        return place->width + edges >= size.width() && place->height + edges >= size.height();
    };
    if (!isXtrlock && std::ranges::none_of(QGuiApplication::screens(), isCovered))
        return 0;
    const quint32 program = ~xcb_get_setup(m_x.xcb())->resource_id_mask; // the program's part of a window's id
    const auto isOfSameProgram = [=](xcb_window_t other) { return (other & program) == (window & program); };
    if (std::ranges::any_of(XProperty(m_x, m_x.root(), m_x.ewmh()->_NET_CLIENT_LIST).numbers(), isOfSameProgram))
        return 0; // a full-screen game
    constexpr int withAlpha = 32;
    return isDrawn && place->depth != withAlpha ? ScreenLock::CoveredScreen : ScreenLock::HeldKeys;
}

/// Tries to take keyboard and pointer for a window that isn't shown. The server never grants that, but says whether
/// another program holds them.
bool XLockerWatch::areKeysAndPointerHeld() const
{
    const auto keys = m_x.reply(
        xcb_grab_keyboard_reply,
        xcb_grab_keyboard(m_x.xcb(), false, m_unseen, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
    const auto pointer = m_x.reply(xcb_grab_pointer_reply,
                                   xcb_grab_pointer(m_x.xcb(), false, m_unseen, 0, XCB_GRAB_MODE_ASYNC,
                                                    XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME));
    return keys && pointer && keys->status == XCB_GRAB_STATUS_ALREADY_GRABBED
        && pointer->status == XCB_GRAB_STATUS_ALREADY_GRABBED;
}

void XLockerWatch::lookForAWhile()
{
    m_looksLeft = 60;
    m_looks.start(50ms);
    look();
}

void XLockerWatch::look()
{
    int held = 0;
    m_lockers.removeIf([this, &held](xcb_window_t window) {
        const int witness = witnessOf(window);
        held |= witness;
        return witness == 0;
    });
    if (held != 0 && !areKeysAndPointerHeld())
        held = 0;
    const int locked = held | (m_locked & std::exchange(m_held, held)); // a locker may let go for a moment
    if (std::exchange(m_locked, locked) != locked || --m_looksLeft <= 0) {
        if (locked != 0) {
            m_looks.start(1s); // a program may let go of the keys and keep its window
        } else {
            m_looks.stop();
            m_lockers.clear();
        }
    }
    for (const auto witness : {ScreenLock::CoveredScreen, ScreenLock::HeldKeys})
        m_lock.setIsOn((locked & witness) != 0, witness);
}
