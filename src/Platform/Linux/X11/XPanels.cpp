#include "Platform/Linux/X11/XPanels.h"

#include "Platform/Linux/X11/XProperty.h"

#include <QMargins>

#include <algorithm>
#include <list>

/// What the desktop tells to be free on this screen; empty if it doesn't tell. GNOME and Cinnamon do, as they draw
/// their panels themselves.
static QRect toldFor(XConnection &x, const QRect &screen)
{
    const quint32 workspace = XProperty(x, x.root(), x.ewmh()->_NET_CURRENT_DESKTOP).numbers().value(0);
    const std::string name = "_GTK_WORKAREAS_D" + std::to_string(workspace);
    const QList<quint32> areas = XProperty(x, x.root(), x.atom(name)).numbers();
    for (qsizetype at = 0; at + 4 <= areas.size(); at += 4) {
        const QRect area{int(areas[at]), int(areas[at + 1]), int(areas[at + 2]), int(areas[at + 3])};
        if (screen.contains(area))
            return area;
    }
    return {};
}

/// The margins that a panel reserves at this screen's edges. Panels give them from the outer edges of all screens
/// together, or from their own screen's, as KDE's do. So they are worked out from the panel's place.
static QMargins keptBy(XConnection &x, xcb_window_t window, const QList<quint32> &reserved, const QRect &screen)
{
    const auto size = x.reply(xcb_get_geometry_reply, xcb_get_geometry(x.xcb(), window));
    const auto corner =
        x.reply(xcb_translate_coordinates_reply, xcb_translate_coordinates(x.xcb(), window, x.root(), 0, 0));
    if (!size || !corner)
        return {};
    const QRect box(corner->dst_x, corner->dst_y, size->width, size->height);
    if (!screen.contains(box.center()))
        return {};
    const auto kept = [&reserved](int side, int reach) { return std::min(int(reserved[side]), reach); };
    return {kept(0, box.right() + 1 - screen.left()), kept(2, box.bottom() + 1 - screen.top()),
            kept(1, screen.right() + 1 - box.left()), kept(3, screen.bottom() + 1 - box.top())};
}

QRect withoutPanels(XConnection &x, const QRect &screen)
{
    if (!x.isOpen())
        return screen;
    if (const QRect area = toldFor(x, screen); !area.isEmpty())
        return area;
    const QList<quint32> windows = XProperty(x, x.root(), x.ewmh()->_NET_CLIENT_LIST).numbers();
    std::list<XProperty> reservations;
    for (const xcb_window_t window : windows)
        reservations.emplace_back(x, window, x.ewmh()->_NET_WM_STRUT_PARTIAL);
    QRect free = screen;
    for (const xcb_window_t window : windows) {
        const QList<quint32> reserved = reservations.front().numbers();
        reservations.pop_front();
        if (reserved.size() >= 4)
            free &= screen.marginsRemoved(keptBy(x, window, reserved, screen));
    }
    return free.isEmpty() ? screen : free;
}
