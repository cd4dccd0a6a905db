#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QGuiApplication>

/// Qt's own connection to the X server. Requests for Brillhaven's windows go this way, in order with those that Qt
/// makes for them.
namespace QtLine {

/// Null without an X server.
inline xcb_connection_t *x11()
{
    const auto *application = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return application ? application->connection() : nullptr;
}

inline xcb_atom_t atom(xcb_connection_t *x, std::string_view name)
{
    const auto asked = xcb_intern_atom(x, false, uint16_t(name.size()), name.data());
    const XReply<xcb_intern_atom_reply_t> found(xcb_intern_atom_reply(x, asked, nullptr));
    return found ? found->atom : xcb_atom_t(XCB_NONE);
}

} // namespace QtLine
