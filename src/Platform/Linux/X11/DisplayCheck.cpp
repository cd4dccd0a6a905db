/*
 * Answers by opening a connection to the default X display, which closes again on return.
 */
#include "Platform/DisplayCheck.h"

#include <xcb/xcb.h>

#include <memory>

bool hasDisplay()
{
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> x(xcb_connect(nullptr, nullptr),
                                                                         &xcb_disconnect);
    return !xcb_connection_has_error(x.get());
}
