/*
 * Asks for a dark title bar by writing a text property to the window over Qt's own X connection,
 * and does nothing where there is none.
 */
#include "Platform/Facilities/TitleBar.h"

#include <QGuiApplication>
#include <QWindow>

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <string_view>

static xcb_atom_t atomNamed(xcb_connection_t *x, std::string_view name)
{
    const auto asked = xcb_intern_atom(x, false, uint16_t(name.size()), name.data());
    // xcb allocates the reply with malloc, so it is released with free. It is null after an error,
    // which the return turns into None.
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(xcb_intern_atom_reply(x, asked, nullptr),
                                                                              &std::free);
    return atom ? atom->atom : xcb_atom_t(XCB_NONE);
}

void TitleBar::makeDark(QWindow &window)
{
    const auto *application = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    xcb_connection_t *x = application ? application->connection() : nullptr;
    if (!x) // neither on Wayland, nor where nothing is shown
        return;
    constexpr std::string_view variant = "dark";
    // Format 8 makes the length a count of bytes: 4 for "dark", without a closing null.
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), atomNamed(x, "_GTK_THEME_VARIANT"),
                        atomNamed(x, "UTF8_STRING"), 8, uint32_t(variant.size()), variant.data());
}
