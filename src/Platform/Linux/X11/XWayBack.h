#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QList>

#include <mutex>
#include <optional>
#include <thread>

/// A key that the user presses in one of these windows waits in the server until the focus is back where he writes.
/// Until then the whole keyboard waits, so a thread of its own sees to it.
class XWayBack
{
public:
    XWayBack() = default;
    ~XWayBack();
    Q_DISABLE_COPY_MOVE(XWayBack)

    /// He writes where the focus is at the first call; in `home` once that is gone. With no windows, it ends.
    void lead(const QList<xcb_window_t> &windows, xcb_window_t home);

    struct Press
    {
        quint8 xKey;
        uint16_t modifiers;
    };
    /// From now on his keys for this window wait here; if `everywhere`, so do those for the windows of `lead`.
    void hold(xcb_window_t window, bool everywhere);
    bool isAnyWaiting();
    /// The first one that waits. Without one, the window gets his keys again.
    std::optional<Press> next();

    struct Stroke
    {
        quint8 xKey;
        bool isDown;
        bool operator==(const Stroke &) const = default;
    };
    /// Brillhaven's own keys for the window where his wait. False unless it has the focus.
    bool post(const QList<Stroke> &strokes, xcb_window_t window);
    /// For its keys elsewhere: they reach the windows while this object lives.
    class Pause
    {
    public:
        explicit Pause(XWayBack &way);
        ~Pause();
        Q_DISABLE_COPY_MOVE(Pause)

    private:
        XWayBack &m_way;
        const std::scoped_lock<std::mutex> m_lock;
    };

private:
    void open();
    bool isNeeded() const { return m_held || !m_windows.isEmpty(); }
    void grab();
    void ungrab();
    void letKeysThrough();
    QList<xcb_window_t> grabbed() const;
    xcb_window_t focusedAmong(const QList<xcb_window_t> &windows) const;
    bool isHeld(Stroke stroke) const;
    template<typename Reply, typename Cookie>
    XReply<Reply> reply(Reply *(*wait)(xcb_connection_t *, Cookie, xcb_generic_error_t **), Cookie asked) const
    {
        return XReply<Reply>(wait(m_xcb, asked, nullptr));
    }

    std::mutex m_guard;
    xcb_connection_t *m_xcb = nullptr; ///< opened at the first call
    std::thread m_thread;
    QList<xcb_window_t> m_windows;
    xcb_window_t m_focus = XCB_NONE;
    xcb_window_t m_home = XCB_NONE;
    xcb_window_t m_held = XCB_NONE;
    bool m_isEverywhere = false;
    QList<Press> m_waiting;
};
