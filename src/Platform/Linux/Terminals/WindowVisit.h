#pragma once

#include "Platform/Linux/X11/XConnection.h"

/// Shows a window of another workspace on the user's, behind what he sees there; the keys stay where they are. It goes home
/// with this, to its place there, minimised or rolled up as it was. It waits for the window manager: never on the main
/// thread.
class WindowVisit
{
public:
    WindowVisit(XConnection &x, xcb_window_t window);
    ~WindowVisit();
    Q_DISABLE_COPY_MOVE(WindowVisit)

    /// To where the user is now. True if it is there, also if it was before.
    bool comeToUser();

private:
    struct Home
    {
        quint32 workspace = 0;
        bool isRolledUp = false, isMinimised = false;
    };

    static Home homeOf(XConnection &x, xcb_window_t window);
    bool move(quint32 workspace);
    void placeBelow(xcb_window_t other);
    void roll(xcb_ewmh_wm_state_action_t change);

    XConnection &m_x;
    const xcb_window_t m_window;
    const Home m_home;
    const xcb_window_t m_above; ///< the next one on its workspace
    /// Of its place: an empty workspace may vanish, and others then change their number.
    xcb_window_t m_keeper = XCB_NONE;
};
