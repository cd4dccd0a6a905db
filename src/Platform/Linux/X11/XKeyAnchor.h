#pragma once

#include "Platform/Linux/X11/XConnection.h"

/// Holds the keyboard in the window where the user writes, and passes him every stroke. Another window may take the focus
/// meanwhile, and lose it again: his program doesn't hear of it. So a drop-down terminal doesn't hide, and an input method
/// goes on composing. That needs a program that learns of the focus through XInput, as those made with GTK do: any other
/// would hear of each stroke's grab.
class XKeyAnchor
{
public:
    explicit XKeyAnchor(const XConnection &x) : m_x(x) {}
    ~XKeyAnchor() { letGo(); }
    Q_DISABLE_COPY_MOVE(XKeyAnchor)

    /// Only a window that has the focus.
    void hold(xcb_window_t window);
    bool isIn(xcb_window_t window) const { return m_window && m_window == window; }
    /// The stroke that the server has told us of, to the window that has the focus now. The next one comes to us again.
    void passOn();
    /// With the stroke that is on its way to us.
    void letGo();
    /// Nobody gets the stroke that the server has told us of.
    void dropStroke();

private:
    bool hearsOfGrabs(xcb_window_t window) const;
    void grab(xcb_window_t window);
    void end(xcb_allow_t fate);

    const XConnection &m_x;
    xcb_window_t m_window = XCB_NONE;
};
