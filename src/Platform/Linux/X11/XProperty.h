#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QByteArray>
#include <QList>

/// A property of a window. It is asked for at once and waited for when first read, so reading many takes no longer than
/// one. A property that is missing, or whose window has gone, is empty.
class XProperty
{
public:
    XProperty(XConnection &x, xcb_window_t window, xcb_atom_t name);
    ~XProperty();
    XProperty(const XProperty &) = delete;
    XProperty &operator=(const XProperty &) = delete;

    QList<quint32> numbers();
    QString text();

private:
    const xcb_get_property_reply_t *reply(int bitsEach);

    XConnection &m_x;
    const xcb_get_property_cookie_t m_asked;
    bool m_isAnswered = false;
    XReply<xcb_get_property_reply_t> m_reply;
};

/// The name of the window manager; under Wayland that of the compositor.
QString windowManager(XConnection &x);
