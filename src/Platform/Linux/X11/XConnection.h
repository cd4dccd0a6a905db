#pragma once

#include <QObject>

#include <xcb/xcb_ewmh.h>

#include <cstdlib>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

class QSocketNotifier;

/// Frees what xcb returns.
struct XFree
{
    void operator()(void *memory) const { std::free(memory); }
};
template<typename T>
using XReply = std::unique_ptr<T, XFree>;

/// A connection to the X server beside Qt's, for keys and other programs' windows. The event loop of the thread that
/// made it sends its requests and reads its events; questions may be asked from any thread.
class XConnection : public QObject
{
public:
    XConnection();
    ~XConnection() override;

    /// False without a display. Requests then do nothing and have no reply, but `ewmh()` must not be used.
    bool isOpen() const;
    xcb_connection_t *xcb() const { return m_xcb; }
    xcb_ewmh_connection_t *ewmh() { return &m_ewmh; }
    int screen() const { return m_screen; }
    xcb_window_t root() const { return m_root; }
    xcb_atom_t atom(std::string_view name) const;
    /// The process that made a window, as the server knows it; 0 if it does not.
    int connectedProcess(xcb_window_t window) const;
    /// The window itself first. The last one lies on the screen.
    QList<xcb_window_t> withParents(xcb_window_t window) const;
    /// The window that gets the keys; none if no window does.
    xcb_window_t focus() const;
    /// Whether the window or a part of it gets the keys.
    bool hasFocus(xcb_window_t window) const { return withParents(focus()).contains(window); }
    /// The window is neither minimised nor on another workspace; others may cover it. Only such a window can get the
    /// keys.
    bool isInView(xcb_window_t window) const;
    /// A window that is never shown, and hears of changes to its properties: the clipboard's content passes through
    /// such windows.
    xcb_window_t createHiddenWindow() const;
    /// Asks for XInput's raw events of all programs, in which a finger is the left button. Returns the number of the
    /// extension, which they carry.
    std::optional<quint8> selectRawEvents(uint32_t mask) const;

    /// Waits for an answer: `x.reply(xcb_get_geometry_reply, xcb_get_geometry(x.xcb(), window))`. None on an error.
    template<typename Reply, typename Cookie>
    XReply<Reply> reply(Reply *(*wait)(xcb_connection_t *, Cookie, xcb_generic_error_t **), Cookie asked) const
    {
        return XReply<Reply>(wait(m_xcb, asked, nullptr));
    }

    /// Hands every event to `handle` for as long as `context` lives.
    void listen(const QObject *context, std::function<void(const xcb_generic_event_t &)> handle);
    /// Hands every event that the server has made so far to the listeners, before it returns.
    void catchUp();

private:
    struct Listener;

    void read(xcb_generic_event_t *(*next)(xcb_connection_t *));

    int m_screen = 0;
    xcb_connection_t *m_xcb;
    xcb_window_t m_root = XCB_NONE;
    xcb_ewmh_connection_t m_ewmh{};
    QSocketNotifier *m_notifier = nullptr;
    std::vector<Listener> m_listeners;
};
