#include "Platform/Facilities/WindowHints.h"

#include "Platform/Linux/X11/QtLine.h"

#include <QWindow>

#include <iterator>

void WindowHints::darkenTitleBar(QWindow &window)
{
    xcb_connection_t *x = QtLine::x11();
    if (!x)
        return;
    constexpr std::string_view variant = "dark";
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), QtLine::atom(x, "_GTK_THEME_VARIANT"),
                        QtLine::atom(x, "UTF8_STRING"), 8, uint32_t(variant.size()), variant.data());
}

void WindowHints::keepUntiled(QWindow &window)
{
    xcb_connection_t *x = QtLine::x11();
    if (!x)
        return;
    // Most window managers go by the first type that they know. Tiling ones leave a window its size if any of the types
    // is that of a dialog.
    const xcb_atom_t types[] = {QtLine::atom(x, "_NET_WM_WINDOW_TYPE_NORMAL"),
                                QtLine::atom(x, "_NET_WM_WINDOW_TYPE_DIALOG")};
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), QtLine::atom(x, "_NET_WM_WINDOW_TYPE"),
                        XCB_ATOM_ATOM, 32, uint32_t(std::size(types)), types);
}
