#include "Platform/Facilities/WindowHints.h"

#include <QGuiApplication>
#include <QWindow>

#include <xcb/xcb.h>

#include <cstdlib>
#include <iterator>
#include <memory>
#include <string_view>

static xcb_atom_t atomNamed(xcb_connection_t *x, std::string_view name)
{
    const auto asked = xcb_intern_atom(x, false, uint16_t(name.size()), name.data());
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(xcb_intern_atom_reply(x, asked, nullptr),
                                                                              &std::free);
    return atom ? atom->atom : xcb_atom_t(XCB_NONE);
}

static xcb_connection_t *x11()
{
    const auto *application = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return application ? application->connection() : nullptr; // none where nothing is shown
}

void WindowHints::darkenTitleBar(QWindow &window)
{
    xcb_connection_t *x = x11();
    if (!x)
        return;
    constexpr std::string_view variant = "dark";
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), atomNamed(x, "_GTK_THEME_VARIANT"),
                        atomNamed(x, "UTF8_STRING"), 8, uint32_t(variant.size()), variant.data());
}

void WindowHints::keepUntiled(QWindow &window)
{
    xcb_connection_t *x = x11();
    if (!x)
        return;
    // Stacking window managers go by the first type that they know, tiling ones look for a dialog's among all.
    const xcb_atom_t types[] = {atomNamed(x, "_NET_WM_WINDOW_TYPE_NORMAL"), atomNamed(x, "_NET_WM_WINDOW_TYPE_DIALOG")};
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), atomNamed(x, "_NET_WM_WINDOW_TYPE"),
                        XCB_ATOM_ATOM, 32, uint32_t(std::size(types)), types);
}
