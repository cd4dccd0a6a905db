#include "Platform/Facilities/OverlayWindow.h"

#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Linux/X11/QtLine.h"

#include <QAbstractNativeEventFilter>
#include <QPointer>
#include <QRegion>
#include <QScreen>
#include <QTimer>
#include <QWindow>

#include <xcb/shape.h>
#include <xcb/xfixes.h>

#include <chrono>
#include <cmath>
#include <functional>
#include <vector>

using namespace std::chrono_literals;

/// A compositor that has just started may not know older windows that the window manager doesn't manage, such as
/// overlays: in Xfce they are then invisible, but still take clicks. The compositor notices a window when its parent is
/// set again.
static void introduce(const QWindow &window)
{
    xcb_connection_t *x = QtLine::x11();
    if (!x || !window.handle())
        return;
    const auto id = xcb_window_t(window.winId());
    const auto asked = xcb_get_geometry(x, id);
    const auto askedForKeys = xcb_get_input_focus(x);
    const XReply<xcb_get_geometry_reply_t> place(xcb_get_geometry_reply(x, asked, nullptr));
    const XReply<xcb_get_input_focus_reply_t> keys(xcb_get_input_focus_reply(x, askedForKeys, nullptr));
    if (place)
        xcb_reparent_window(x, id, place->root, place->x, place->y);
    if (keys && keys->focus == id) // that took the keys from the window
        xcb_set_input_focus(x, XCB_INPUT_FOCUS_PARENT, id, XCB_CURRENT_TIME);
    xcb_flush(x);
}

/// Under Wayland a click on an overlay is lost unless the overlay also lies on top in Xwayland's own order of windows.
/// There Sway puts the window with the keys on top, even if the screen shows the overlay above it. So this puts the
/// overlay back on top.
class OverlayOrder : public QObject
{
public:
    explicit OverlayOrder(QWindow &window) : QObject(&window), m_window(window)
    {
        if (!m_x.isOpen())
            return;
        m_x.listen(this, [this](const xcb_generic_event_t &event) { handle(event); });
        constexpr uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
        xcb_change_window_attributes(m_x.xcb(), m_x.root(), XCB_CW_EVENT_MASK, &events);
        xcb_flush(m_x.xcb());
    }

private:
    void handle(const xcb_generic_event_t &event)
    {
        const int type = event.response_type & 0x7f;
        const auto &moved = reinterpret_cast<const xcb_configure_notify_event_t &>(event);
        const auto &shown = reinterpret_cast<const xcb_map_notify_event_t &>(event);
        if (type == XCB_CONFIGURE_NOTIFY && !moved.override_redirect)
            comeAbove(moved.window);
        else if (type == XCB_MAP_NOTIFY && !shown.override_redirect)
            comeAbove(shown.window);
    }

    void comeAbove(xcb_window_t other)
    {
        const uint32_t ifCovered[] = {other, XCB_STACK_MODE_TOP_IF};
        if (m_window.isVisible() && m_window.handle())
            xcb_configure_window(m_x.xcb(), xcb_window_t(m_window.winId()),
                                 XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE, ifCovered);
        xcb_flush(m_x.xcb());
    }

    XConnection m_x; ///< not Qt's, which drops notices about other programs' windows when many come
    QWindow &m_window;
};

void OverlayWindow::prepare(QWindow &window)
{
    if (QtLine::x11() && !letsClicksThrough())
        new OverlayOrder(window);
    // The window manager leaves such a window alone: it stays in its place, above full-screen windows too.
    window.setFlags(Qt::Window | Qt::FramelessWindowHint | Qt::BypassWindowManagerHint);
    // The mask is in pixels, which are others on a screen of another scale.
    QObject::connect(&window, &QWindow::screenChanged, &window, [&window] { window.setMask(window.mask()); });
    watchTransparency(&window, [&window] {
        if (showsTransparency())
            introduce(window);
    });
}

void OverlayWindow::prepareSign(QWindow &window)
{
    prepare(window);
    window.setFlags(window.flags() | Qt::WindowTransparentForInput | Qt::WindowDoesNotAcceptFocus);
    QSurfaceFormat format;
    format.setAlphaBufferSize(8);
    window.setFormat(format);
}

void OverlayWindow::raise(QWindow &window)
{
    ScreenLock &lock = ScreenLock::shared();
    if (!lock.isOn())
        return window.raise();
    window.lower(); // a new window would lie above the locker
    QObject::connect(&lock, &ScreenLock::changed, &window, &QWindow::raise,
                     Qt::ConnectionType(Qt::UniqueConnection | Qt::SingleShotConnection));
}

void OverlayWindow::keepPictureInPlace(QWindow &window)
{
    constexpr uint32_t gravity = XCB_GRAVITY_STATIC;
    if (xcb_connection_t *x = QtLine::x11())
        xcb_change_window_attributes(x, xcb_window_t(window.winId()), XCB_CW_BIT_GRAVITY, &gravity);
}

constexpr const char *inputShape = "inputShape";

void OverlayWindow::setInputShape(QWindow &window, const QRegion &region)
{
    window.setProperty(inputShape, region);
    xcb_connection_t *x = QtLine::x11();
    if (!x)
        return;
    const double scale = window.devicePixelRatio();
    const auto pixels = [scale](int length) { return std::lround(length * scale); };
    std::vector<xcb_rectangle_t> boxes;
    for (const QRect &box : region)
        boxes.push_back({short(pixels(box.x())), short(pixels(box.y())), ushort(pixels(box.width())),
                         ushort(pixels(box.height()))});
    xcb_shape_rectangles(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED,
                         xcb_window_t(window.winId()), 0, 0, uint32_t(boxes.size()), boxes.data());
    xcb_flush(x);
}

/// Gives the window its present input shape, which may have changed since the gap was made.
static void restoreInputShape(QWindow &window)
{
    const QVariant own = window.property(inputShape);
    if (own.isValid())
        return OverlayWindow::setInputShape(window, own.value<QRegion>());
    xcb_connection_t *x = QtLine::x11();
    xcb_shape_mask(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, xcb_window_t(window.winId()), 0, 0, XCB_NONE);
    xcb_flush(x);
}

std::shared_ptr<void> OverlayWindow::letThroughAt(QPoint pixel)
{
    std::vector<QPointer<QWindow>> open;
    xcb_connection_t *x = QtLine::x11();
    const xcb_window_t root = x ? xcb_setup_roots_iterator(xcb_get_setup(x)).data->root : XCB_NONE;
    for (QWindow *window : x ? QGuiApplication::topLevelWindows() : QWindowList()) {
        if (!window->isVisible() || !window->handle() || window->flags().testFlag(Qt::WindowTransparentForInput))
            continue;
        const auto id = xcb_window_t(window->winId());
        const auto askedForPlace = xcb_translate_coordinates(x, root, id, short(pixel.x()), short(pixel.y()));
        const XReply<xcb_translate_coordinates_reply_t> place(
            xcb_translate_coordinates_reply(x, askedForPlace, nullptr));
        if (!place)
            continue;
        const xcb_rectangle_t gap{short(place->dst_x - 2), short(place->dst_y - 2), 5, 5};
        const auto made = xcb_shape_rectangles_checked(x, XCB_SHAPE_SO_SUBTRACT, XCB_SHAPE_SK_INPUT,
                                                       XCB_CLIP_ORDERING_UNSORTED, id, 0, 0, 1, &gap);
        std::free(xcb_request_check(x, made)); // waits until it is done, as the click is sent on another connection
        open.emplace_back(window);
    }
    return {nullptr, [open](void *) {
                for (const QPointer<QWindow> &window : open) {
                    if (window && window->handle())
                        restoreInputShape(*window);
                }
            }};
}

bool OverlayWindow::letsClicksThrough()
{
    return !qEnvironmentVariableIsSet("WAYLAND_DISPLAY"); // Xwayland keeps the shape to itself
}

/// The selection that the compositor owns while it runs.
static xcb_atom_t compositorSelection(xcb_connection_t *x)
{
    return QtLine::atom(x, "_NET_WM_CM_S0");
}

bool OverlayWindow::showsTransparency()
{
    xcb_connection_t *x = QtLine::x11();
    if (!x)
        return true;
    const auto asked = xcb_get_selection_owner(x, compositorSelection(x));
    const XReply<xcb_get_selection_owner_reply_t> owner(xcb_get_selection_owner_reply(x, asked, nullptr));
    return owner && owner->owner != XCB_NONE;
}

/// Hears of the compositor's start and end.
class CompositorWatch : public QObject, private QAbstractNativeEventFilter
{
public:
    CompositorWatch(xcb_connection_t *x, QObject *parent, std::function<void()> changed)
        : QObject(parent), m_selection(compositorSelection(x)), m_changed(std::move(changed))
    {
        const xcb_query_extension_reply_t *fixes = xcb_get_extension_data(x, &xcb_xfixes_id);
        if (!fixes || !fixes->present)
            return;
        m_eventType = fixes->first_event + XCB_XFIXES_SELECTION_NOTIFY;
        qGuiApp->installNativeEventFilter(this);
        xcb_xfixes_select_selection_input(x, xcb_setup_roots_iterator(xcb_get_setup(x)).data->root, m_selection,
                                          XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER
                                              | XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_WINDOW_DESTROY
                                              | XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_CLIENT_CLOSE);
        xcb_flush(x);
    }

private:
    bool nativeEventFilter(const QByteArray &, void *message, qintptr *) override
    {
        const auto *event = static_cast<const xcb_xfixes_selection_notify_event_t *>(message);
        if ((event->response_type & 0x7f) == m_eventType && event->selection == m_selection)
            QTimer::singleShot(event->owner == XCB_NONE ? 0s : 1s, this, m_changed); // a new one needs time to start
        return false;
    }

    xcb_atom_t m_selection;
    std::function<void()> m_changed;
    int m_eventType = 0;
};

void OverlayWindow::watchTransparency(QObject *context, std::function<void()> changed)
{
    if (xcb_connection_t *x = QtLine::x11())
        new CompositorWatch(x, context, std::move(changed));
}
