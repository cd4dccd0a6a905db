/*
 * Sets up a window that floats above others, limits the part of it that takes the mouse, and tells
 * whether transparency can be seen. Under X11 this talks to the server directly through xcb;
 * without an X11 connection the Wayland way is taken.
 */
#include "Platform/OverlayWindow.h"

#include <QGuiApplication>
#include <QRegion>
#include <QWindow>

#include <xcb/shape.h>

#include <cmath>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <vector>

// Replies of xcb are allocated with malloc and belong to the caller.
template<typename T>
using Reply = std::unique_ptr<T, decltype([](T *reply) { std::free(reply); })>;

static xcb_connection_t *x11()
{
    const auto *application = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return application ? application->connection() : nullptr;
}

void OverlayWindow::prepare(QWindow &window)
{
    // The window manager leaves such a window alone: it stays in its place, above full-screen windows too.
    window.setFlags(Qt::Window | Qt::FramelessWindowHint | Qt::BypassWindowManagerHint);
}

void OverlayWindow::setInputShape(QWindow &window, const QRegion &region)
{
    xcb_connection_t *x = x11();
    if (!x)
        return window.setMask(region); // on Wayland this is the input region, and nothing is cut off
    // Qt counts in scaled units, X11 in pixels: at a scale of 1.5 a length of 11 becomes 17.
    const double scale = window.devicePixelRatio();
    const auto pixels = [scale](int length) { return std::lround(length * scale); };
    std::vector<xcb_rectangle_t> boxes;
    for (const QRect &box : region)
        boxes.push_back({short(pixels(box.x())), short(pixels(box.y())), ushort(pixels(box.width())),
                         ushort(pixels(box.height()))});
    // Only the input shape is replaced, so drawing isn't clipped. With no boxes the window takes
    // no clicks at all, and they go to what lies below.
    xcb_shape_rectangles(x, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED,
                         xcb_window_t(window.winId()), 0, 0, uint32_t(boxes.size()), boxes.data());
    // xcb collects requests; without this the new shape could wait until something else is sent.
    xcb_flush(x);
}

bool OverlayWindow::showsTransparency()
{
    xcb_connection_t *x = x11();
    if (!x)
        return true;
    constexpr std::string_view name = "_NET_WM_CM_S0"; // owned by the compositor, if one runs
    const auto atomAsked = xcb_intern_atom(x, false, uint16_t(name.size()), name.data());
    const Reply<xcb_intern_atom_reply_t> atom(xcb_intern_atom_reply(x, atomAsked, nullptr));
    if (!atom)
        return false;
    // Transparency needs a compositor, and a running one shows itself by owning this selection. If
    // a reply is missing, the answer is no.
    const auto ownerAsked = xcb_get_selection_owner(x, atom->atom);
    const Reply<xcb_get_selection_owner_reply_t> owner(xcb_get_selection_owner_reply(x, ownerAsked, nullptr));
    return owner && owner->owner != XCB_NONE;
}
