#include "Platform/Linux/X11/X11Windows.h"

#include "Platform/Children/OpeningMark.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QGuiApplication>
#include <QPointer>
#include <QRasterWindow>
#include <QThread>
#include <QTimer>

#include <algorithm>
#include <cstring>
#include <list>

using namespace std::chrono_literals;

constexpr quint32 everyWorkspace = 0xffffffff;

/// Under Wayland the desktop sends no keys to an overlay, and doesn't tell which window had them before. So a tiny
/// ordinary window takes the keys for the overlay. When it is closed, the desktop gives them back to the window that
/// had them. It is a raster window, as GNOME gives no keys to a window that has never been painted.
class KeyDoor : public QRasterWindow
{
public:
    KeyDoor(QWindow &overlay, const XConnection &x) : m_overlay(&overlay), m_x(x)
    {
        setFlags(Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
        setGeometry({overlay.position(), QSize(1, 1)});
        setMinimumSize(size()); // otherwise a tiling desktop would make room for it among the user's windows
        setMaximumSize(size());
        QSurfaceFormat format;
        format.setAlphaBufferSize(8);
        setFormat(format);
        // If it stayed, the desktop would give it the keys again when the user closes the window that has them then.
        connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &KeyDoor::hideOnceLeft, Qt::QueuedConnection);
        QTimer::singleShot(5s, this, [this] {
            if (awaitsKeys()) // the desktop has refused the keys; they must not come at some later time
                hide();
        });
    }

    ~KeyDoor() override
    {
        if (m_overlay && QGuiApplication::focusWindow() == m_overlay)
            tell(XCB_FOCUS_OUT); // Qt would not notice it otherwise
    }

    const QWindow *overlay() const { return m_overlay; }
    /// The keys are on their way. If they are no longer wanted, they must still be given back.
    bool awaitsKeys() const { return !m_hadKeys && isVisible(); }

private:
    bool event(QEvent *event) override
    {
        if (event->type() == QEvent::FocusIn && m_overlay) {
            m_hadKeys = true;
            tell(XCB_FOCUS_IN);
            // Sway raises the window that had the keys, and then the pointer seems to have left the overlay.
            m_overlay->raise();
        }
        if (event->type() == QEvent::MouseButtonPress) // in Sway it is larger, and lies in the middle of the screen
            hide();
        return QRasterWindow::event(event);
    }

    /// Tells Qt that the overlay has got or lost the keys: Qt sends all keys to the window that it was last told of.
    void tell(uint8_t change)
    {
        const xcb_focus_in_event_t told{
            .response_type = change, .detail = XCB_NOTIFY_DETAIL_NONLINEAR, .event = xcb_window_t(m_overlay->winId())};
        char event[32]{};
        std::memcpy(event, &told, sizeof told);
        xcb_send_event(m_x.xcb(), false, told.event, XCB_EVENT_MASK_NO_EVENT, event);
        xcb_flush(m_x.xcb());
    }

    void hideOnceLeft()
    {
        const QWindow *now = QGuiApplication::focusWindow();
        if (m_hadKeys && now != this && now != m_overlay)
            hide();
    }

    const QPointer<QWindow> m_overlay;
    const XConnection &m_x;
    bool m_hadKeys = false;
};

static bool isWayland()
{
    return qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

static quint32 currentWorkspace(XConnection &x)
{
    return XProperty(x, x.root(), x.ewmh()->_NET_CURRENT_DESKTOP).numbers().value(0);
}

static QSizeF extentOf(XProperty &margins)
{
    const QList<quint32> sides = margins.numbers(); // left, right, top, bottom
    return QSizeF(sides.value(0) + sides.value(1), sides.value(2) + sides.value(3));
}

static QPointF cornerOf(XProperty &margins)
{
    const QList<quint32> sides = margins.numbers();
    return QPointF(sides.value(0), sides.value(2));
}

namespace {

/// All that is asked about one window.
struct Questions
{
    XConnection &x;
    const xcb_window_t id;
    const xcb_ewmh_connection_t &atoms = *x.ewmh();
    XProperty types{x, id, atoms._NET_WM_WINDOW_TYPE};
    XProperty states{x, id, atoms._NET_WM_STATE};
    XProperty workspace{x, id, atoms._NET_WM_DESKTOP};
    XProperty process{x, id, atoms._NET_WM_PID};
    XProperty title{x, id, atoms._NET_WM_NAME};
    XProperty oldTitle{x, id, XCB_ATOM_WM_NAME};
    XProperty instanceAndClass{x, id, XCB_ATOM_WM_CLASS};
    XProperty openedFor{x, id, XCB_ATOM_WM_TRANSIENT_FOR};
    XProperty borders{x, id, atoms._NET_FRAME_EXTENTS};
    XProperty shadow;
    const xcb_get_geometry_cookie_t geometry = xcb_get_geometry(x.xcb(), id);
    const xcb_translate_coordinates_cookie_t origin = xcb_translate_coordinates(x.xcb(), id, x.root(), 0, 0);

    Questions(XConnection &x, xcb_window_t id, xcb_atom_t shadowName) : x(x), id(id), shadow(x, id, shadowName) {}
    std::optional<DesktopWindow> answer(quint32 shownWorkspace, double scale);
};

} // namespace

std::optional<DesktopWindow> Questions::answer(quint32 shownWorkspace, double scale)
{
    const auto content = x.reply(xcb_get_geometry_reply, geometry);
    const auto corner = x.reply(xcb_translate_coordinates_reply, origin);
    const QList<quint32> kinds = types.numbers();
    if (!content || !corner || kinds.contains(atoms._NET_WM_WINDOW_TYPE_DESKTOP)
        || kinds.contains(atoms._NET_WM_WINDOW_TYPE_DOCK))
        return {};

    const bool isOrdinary = kinds.isEmpty() || kinds.contains(atoms._NET_WM_WINDOW_TYPE_NORMAL)
        || kinds.contains(atoms._NET_WM_WINDOW_TYPE_DIALOG);
    const QSizeF pixels = QSizeF(content->width, content->height) + extentOf(borders) - extentOf(shadow);
    const quint32 itsWorkspace = workspace.numbers().value(0, everyWorkspace);
    const int pid = int(process.numbers().value(0));
    return DesktopWindow{.id = id,
                         .ownerPid = pid > 0 ? pid : x.connectedProcess(id),
                         .ownerName = instanceAndClass.text().section(QChar::Null, 1, 1),
                         .title = title.text().isEmpty() ? oldTitle.text() : title.text(),
                         .size = pixels / scale,
                         .layer = isOrdinary ? 0 : 1,
                         .isOnScreen = (itsWorkspace == shownWorkspace || itsWorkspace == everyWorkspace)
                             && !states.numbers().contains(atoms._NET_WM_STATE_HIDDEN),
                         .isDialog = kinds.contains(atoms._NET_WM_WINDOW_TYPE_DIALOG),
                         .isFullScreen = states.numbers().contains(atoms._NET_WM_STATE_FULLSCREEN),
                         .isModal = states.numbers().contains(atoms._NET_WM_STATE_MODAL),
                         .position =
                             (QPointF(corner->dst_x, corner->dst_y) - cornerOf(borders) + cornerOf(shadow)) / scale,
                         .kind = instanceAndClass.text().section(QChar::Null, 0, 0),
                         .transientFor = openedFor.numbers().value(0)};
}

X11Windows::X11Windows(double scale) : m_x(std::make_unique<XConnection>()), m_scale(scale)
{
    if (!m_x->isOpen())
        return;
    m_shadowName = m_x->atom("_GTK_FRAME_EXTENTS");
    m_markName = m_x->atom("_NET_STARTUP_ID");
    constexpr uint32_t changes = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(m_x->xcb(), m_x->root(), XCB_CW_EVENT_MASK, &changes);
    xcb_flush(m_x->xcb());
    m_x->listen(this, [this](const xcb_generic_event_t &event) {
        if (event.response_type == XCB_PROPERTY_NOTIFY)
            noteChange(reinterpret_cast<const xcb_property_notify_event_t &>(event).atom);
    });
    m_arranging.setSingleShot(true);
    m_arranging.setInterval(50ms);
    connect(&m_arranging, &QTimer::timeout, this, &Windows::fullScreenChanged);
    followFront();
}

X11Windows::~X11Windows() = default;

void X11Windows::noteChange(quint32 property)
{
    const xcb_ewmh_connection_t &atoms = *m_x->ewmh();
    if (property == atoms._NET_CURRENT_DESKTOP)
        Q_EMIT workspaceChanged();
    if (property == atoms._NET_ACTIVE_WINDOW) {
        Q_EMIT activeChanged(); // first: whoever has lost the keys may be typing
        followFront();
    }
    const auto arrangement = {atoms._NET_CURRENT_DESKTOP, atoms._NET_ACTIVE_WINDOW, atoms._NET_CLIENT_LIST_STACKING,
                              atoms._NET_WM_STATE};
    if (std::ranges::find(arrangement, property) != arrangement.end())
        m_arranging.start();
}

/// Hears of changes to the active window, and still to the former one if it fills a screen.
void X11Windows::followFront()
{
    const WindowId front = active();
    const WindowId former = std::exchange(m_front, front);
    const auto hear = [this](WindowId window, uint32_t events) {
        if (window)
            xcb_change_window_attributes(m_x->xcb(), window, XCB_CW_EVENT_MASK, &events);
    };
    const xcb_ewmh_connection_t &atoms = *m_x->ewmh();
    if (former != front
        && !XProperty(*m_x, former, atoms._NET_WM_STATE).numbers().contains(atoms._NET_WM_STATE_FULLSCREEN))
        hear(former, XCB_EVENT_MASK_NO_EVENT);
    hear(front, XCB_EVENT_MASK_PROPERTY_CHANGE);
    xcb_flush(m_x->xcb());
}

QList<DesktopWindow> X11Windows::all() const
{
    if (!m_x->isOpen())
        return {};
    std::list<Questions> frontFirst;
    for (const xcb_window_t id : XProperty(*m_x, m_x->root(), m_x->ewmh()->_NET_CLIENT_LIST_STACKING).numbers())
        if (id != m_doorId)
            frontFirst.emplace_front(*m_x, id, m_shadowName);

    const quint32 shownWorkspace = currentWorkspace(*m_x);
    QList<DesktopWindow> windows;
    for (Questions &questions : frontFirst) {
        if (const auto window = questions.answer(shownWorkspace, m_scale))
            windows << *window;
    }
    return windows;
}

int X11Windows::ownerAt(QPoint pixel) const
{
    if (!m_x->isOpen())
        return 0;
    // From the screen down to the innermost window, past the frame that the window manager has put around it.
    xcb_window_t window = m_x->root();
    while (true) {
        const auto place = m_x->reply(
            xcb_translate_coordinates_reply,
            xcb_translate_coordinates(m_x->xcb(), m_x->root(), window, int16_t(pixel.x()), int16_t(pixel.y())));
        if (!place || place->child == XCB_NONE)
            break;
        window = place->child;
        if (const quint32 pid = XProperty(*m_x, window, m_x->ewmh()->_NET_WM_PID).numbers().value(0); pid > 0)
            return int(pid);
    }
    return window == m_x->root() ? 0 : m_x->connectedProcess(window);
}

WindowId X11Windows::active() const
{
    const WindowId id =
        m_x->isOpen() ? XProperty(*m_x, m_x->root(), m_x->ewmh()->_NET_ACTIVE_WINDOW).numbers().value(0) : 0;
    return id == m_doorId ? 0 : id;
}

bool X11Windows::isOpenedLast(WindowId id) const
{
    if (!m_x->isOpen() || !id)
        return false;
    const QString mark = XProperty(*m_x, id, m_markName).text();
    if (!mark.isEmpty())
        return OpeningMark::isLatest(mark);
    // Some programs, such as xterm, take no notice of it.
    const int owner = int(XProperty(*m_x, id, m_x->ewmh()->_NET_WM_PID).numbers().value(0));
    const auto given = LinuxProcesses().environment(owner, {OpeningMark::variable.toString()});
    return given && OpeningMark::isLatest(given->value(OpeningMark::variable.toString()));
}

static void focus(const XConnection &x, xcb_window_t window, xcb_timestamp_t time = XCB_CURRENT_TIME)
{
    xcb_set_input_focus(x.xcb(), XCB_INPUT_FOCUS_PARENT, window, time);
}

bool X11Windows::hasKeys(const QWindow &window) const
{
    if (!m_x->isOpen() || !window.handle())
        return Windows::hasKeys(window);
    const xcb_window_t focused = m_x->focus();
    if (m_door && m_door->overlay() == &window)
        return focused == m_doorId || m_door->awaitsKeys();
    return focused == window.winId();
}

void X11Windows::giveKeysTo(QWindow &overlay)
{
    m_overlay = &overlay;
    m_lender = active();
    m_heir = 0;
    if (isWayland() && m_x->isOpen()) {
        auto door = std::make_unique<KeyDoor>(overlay, *m_x);
        m_doorId = WindowId(door->winId());
        xcb_atom_t unlisted[] = {m_x->ewmh()->_NET_WM_STATE_SKIP_TASKBAR, m_x->ewmh()->_NET_WM_STATE_SKIP_PAGER};
        xcb_ewmh_set_wm_state(m_x->ewmh(), m_doorId, 2, unlisted);
        xcb_flush(m_x->xcb());
        door->show();
        door->requestActivate();
        m_door = std::move(door);
        return;
    }
    overlay.requestActivate(); // also waits until it is shown, but with a time that may be too old for the server
    if (!m_x->isOpen() || !overlay.handle())
        return;
    focus(*m_x, xcb_window_t(overlay.winId()));
    xcb_flush(m_x->xcb());
}

void X11Windows::activate(WindowId id)
{
    if (!m_x->isOpen())
        return;
    m_doorId = 0;
    QMetaObject::invokeMethod(this, [this] { m_door.reset(); }); // at once, unless this is another thread
    if (id == 0 && isWayland())
        return; // the keys went back as the door closed
    if (id == 0) {
        // The window manager's own window takes no text, and its shortcuts go on working.
        focus(*m_x, XCB_INPUT_FOCUS_POINTER_ROOT);
        if (const QList<quint32> own = XProperty(*m_x, m_x->root(), m_x->ewmh()->_NET_SUPPORTING_WM_CHECK).numbers();
            !own.isEmpty())
            focus(*m_x, own.constFirst());
        xcb_flush(m_x->xcb());
        return;
    }
    // The window only gets back the keys that the overlay had borrowed. Asking the window manager to activate it would
    // look like the user's latest wish, and a window that the user has asked for before would then get no keys.
    if (QThread::currentThread() == thread() && id == m_lender && overlayHasKeys() && m_x->isInView(id)) {
        // Not at the present time: a window that the user has asked for before would then get no keys either.
        focus(*m_x, id, xcb_timestamp_t(OpeningMark::askedAt().count()));
        if (m_x->focus() != id) // that time is too old
            focus(*m_x, id);
        xcb_flush(m_x->xcb());
        return;
    }
    // Not every window manager follows a window to its workspace.
    const quint32 workspace = XProperty(*m_x, id, m_x->ewmh()->_NET_WM_DESKTOP).numbers().value(0, everyWorkspace);
    if (workspace != everyWorkspace && workspace != currentWorkspace(*m_x))
        xcb_ewmh_request_change_current_desktop(m_x->ewmh(), m_x->screen(), workspace, XCB_CURRENT_TIME);
    xcb_ewmh_request_change_active_window(m_x->ewmh(), m_x->screen(), id, XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER,
                                          XCB_CURRENT_TIME, XCB_NONE);
    xcb_flush(m_x->xcb());
    QMetaObject::invokeMethod(this, [this, id] { insistOn(id); });
}

bool X11Windows::overlayHasKeys() const
{
    return !isWayland() && m_overlay && hasKeys(*m_overlay);
}

void X11Windows::followClick()
{
    if (!overlayHasKeys())
        return;
    const WindowId clicked = active();
    const auto pointer = m_x->reply(xcb_query_pointer_reply, xcb_query_pointer(m_x->xcb(), m_x->root()));
    if (pointer && m_x->withParents(clicked).contains(pointer->child))
        insistOn(clicked);
}

/// Gives the window the keys if the window manager doesn't take them from the overlay.
void X11Windows::insistOn(WindowId id)
{
    if (!overlayHasKeys())
        return;
    m_heir = id;
    QTimer::singleShot(100ms, this, [this, id] {
        if (std::exchange(m_heir, 0) != id || !overlayHasKeys() || (active() && active() != id))
            return;
        focus(*m_x, id);
        xcb_flush(m_x->xcb());
    });
}

void X11Windows::raise(WindowId id)
{
    if (!m_x->isOpen() || id == 0)
        return;
    xcb_ewmh_request_restack_window(m_x->ewmh(), m_x->screen(), id, XCB_NONE, XCB_STACK_MODE_ABOVE);
    xcb_flush(m_x->xcb());
}
