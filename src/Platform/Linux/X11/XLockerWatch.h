#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QTimer>

class ScreenLock;

/// Finds lockers that tell nobody, such as i3lock: windows over a whole screen that the window manager doesn't know,
/// while keyboard and pointer are held. An open menu holds both too, but covers less, and a game has another window, which
/// the window manager knows. Where such a window hides nothing, only the keys don't count: it is xtrlock's, that of a
/// program by which several machines share a keyboard, or one to choose a region or a program in.
class XLockerWatch : public QObject
{
public:
    /// Becomes a child of `lock`.
    explicit XLockerWatch(ScreenLock &lock);

private:
    void handle(const xcb_generic_event_t &event);
    void consider(xcb_window_t window);
    int witnessOf(xcb_window_t window); ///< 0 if it is no locker's
    bool areKeysAndPointerHeld() const;
    void lookForAWhile();
    void look();

    ScreenLock &m_lock;
    XConnection m_x;
    xcb_window_t m_unseen = XCB_NONE;
    QList<xcb_window_t> m_lockers; ///< as they seem
    int m_held = 0; ///< witnesses
    int m_locked = 0;
    QTimer m_looks; ///< a locker takes the keyboard once its window is there, and may have to wait for it
    int m_looksLeft = 0;
};
