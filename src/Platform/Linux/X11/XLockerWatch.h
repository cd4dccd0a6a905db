#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QTimer>

class ScreenLock;

/// Finds screen lockers that don't tell the desktop, such as i3lock: windows over a whole screen that the window
/// manager doesn't know, while keyboard and pointer are held. An open menu holds both too, but covers less, and a game
/// has another window, which the window manager knows. If such a window is transparent, the screen isn't locked, but
/// its keys don't count: it belongs to xtrlock, to a program by which several machines share a keyboard, or to one that
/// lets the user choose a region or a program.
class XLockerWatch : public QObject
{
public:
    /// Becomes a child of `lock`.
    explicit XLockerWatch(ScreenLock &lock);

private:
    void handle(const xcb_generic_event_t &event);
    void consider(xcb_window_t window);
    int witnessOf(xcb_window_t window); ///< a `ScreenLock::Witness`; 0 if the window is no locker's
    bool areKeysAndPointerHeld() const;
    void lookForAWhile();
    void look();

    ScreenLock &m_lock;
    XConnection m_x;
    xcb_window_t m_unseen = XCB_NONE;
    QList<xcb_window_t> m_lockers; ///< windows that look like a locker's
    int m_held = 0; ///< the witnesses at the last look
    int m_locked = 0; ///< the witnesses that `ScreenLock` was told of
    QTimer m_looks; ///< a locker takes the keyboard after it has shown its window, and may have to wait for it
    int m_looksLeft = 0;
};
