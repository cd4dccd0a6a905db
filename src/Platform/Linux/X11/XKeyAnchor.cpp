/*
 * Grabs the keyboard so that the server stops at each stroke until it is told what becomes of it.
 * `hold` starts this, `passOn` replays a stroke and grabs again, and `letGo` and `dropStroke` end
 * it. `m_window` is set only while the last grab succeeded.
 */
#include "Platform/Linux/X11/XKeyAnchor.h"

void XKeyAnchor::hold(xcb_window_t window)
{
    if (m_window == window)
        return;
    letGo();
    if (m_x.focus() == window && !hearsOfGrabs(window))
        grab(window);
}

bool XKeyAnchor::hearsOfGrabs(xcb_window_t window) const
{
    // A window that can't be asked counts as one that hears, so it isn't grabbed.
    const auto found = m_x.reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(m_x.xcb(), window));
    return !found || found->all_event_masks & XCB_EVENT_MASK_FOCUS_CHANGE;
}

void XKeyAnchor::passOn()
{
    const xcb_window_t window = m_window;
    xcb_allow_events(m_x.xcb(), XCB_ALLOW_REPLAY_KEYBOARD, XCB_CURRENT_TIME); // ends the grab
    grab(window);
}

void XKeyAnchor::letGo()
{
    end(XCB_ALLOW_REPLAY_KEYBOARD);
}

void XKeyAnchor::dropStroke()
{
    end(XCB_ALLOW_ASYNC_KEYBOARD);
}

void XKeyAnchor::end(xcb_allow_t fate)
{
    if (!m_window)
        return;
    xcb_allow_events(m_x.xcb(), uint8_t(fate), XCB_CURRENT_TIME);
    xcb_ungrab_keyboard(m_x.xcb(), XCB_CURRENT_TIME);
    xcb_flush(m_x.xcb());
    m_window = XCB_NONE;
}

void XKeyAnchor::grab(xcb_window_t window)
{
    const auto asked =
        xcb_grab_keyboard(m_x.xcb(), false, window, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_SYNC);
    // The grab freezes the keyboard; this lets it run until the next stroke. It is sent before the
    // wait for the reply, so the freeze is short.
    xcb_allow_events(m_x.xcb(), XCB_ALLOW_SYNC_KEYBOARD, XCB_CURRENT_TIME);
    const auto grabbed = m_x.reply(xcb_grab_keyboard_reply, asked);
    m_window = grabbed && grabbed->status == XCB_GRAB_STATUS_SUCCESS ? window : xcb_window_t(XCB_NONE);
}
