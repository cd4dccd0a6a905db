/*
 * Works out by how much the desktop enlarges windows beyond what Qt notices itself.
 * `scaleUnknownToQt()` opens a short-lived X connection, reads GTK's factor from the settings
 * manager's window and Qt's from the font resolution on the root window, and divides one by the
 * other. Whatever can't be read counts as 1.
 */
#include "Platform/DesktopScale.h"

#include <xcb/xcb.h>

#include <QByteArray>
#include <QtEndian>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string_view>

// Replies from xcb are allocated with `malloc`, so they must go to `free`, not `delete`.
template<typename T>
using Reply = std::unique_ptr<T, decltype([](T *reply) { std::free(reply); })>;

static xcb_atom_t atom(xcb_connection_t *x, std::string_view name)
{
    const auto asked = xcb_intern_atom(x, false, uint16_t(name.size()), name.data());
    const Reply<xcb_intern_atom_reply_t> found(xcb_intern_atom_reply(x, asked, nullptr));
    return found ? found->atom : xcb_atom_t(XCB_NONE);
}

static QByteArray property(xcb_connection_t *x, xcb_window_t window, xcb_atom_t name)
{
    // Counted in units of four bytes, so at most 256 KiB are read and the rest is cut off.
    constexpr uint32_t mostWords = 1 << 16;
    const auto asked = xcb_get_property(x, false, window, name, XCB_GET_PROPERTY_TYPE_ANY, 0, mostWords);
    const Reply<xcb_get_property_reply_t> found(xcb_get_property_reply(x, asked, nullptr));
    if (!found)
        return {};
    return {static_cast<const char *>(xcb_get_property_value(found.get())), xcb_get_property_value_length(found.get())};
}

/// The whole factor by which GTK enlarges its windows. The desktop's settings are a list of entries: a type, a name, a
/// serial number and a value, each filled up to four bytes.
static int gtkScale(xcb_connection_t *x)
{
    const auto asked = xcb_get_selection_owner(x, atom(x, "_XSETTINGS_S0"));
    const Reply<xcb_get_selection_owner_reply_t> manager(xcb_get_selection_owner_reply(x, asked, nullptr));
    if (!manager || manager->owner == XCB_NONE)
        return 1;
    const QByteArray settings = property(x, manager->owner, atom(x, "_XSETTINGS_SETTINGS"));
    constexpr QByteArrayView name = "Gdk/WindowScalingFactor";
    // The name has 23 bytes, filled up to 24; with the serial number the value starts 28 bytes
    // after the name.
    constexpr qsizetype toValue = (name.size() + 3) / 4 * 4 + 4;
    const qsizetype at = settings.indexOf(name);
    // Also keeps the four bytes of the value inside what was read.
    if (at < 0 || at + toValue + 4 > settings.size())
        return 1;
    const char *value = settings.constData() + at + toValue;
    const bool isBigEndian = settings.front() == 1;
    return isBigEndian ? qFromBigEndian<qint32>(value) : qFromLittleEndian<qint32>(value);
}

/// The factor that Qt finds out by itself, from the resolution of fonts.
static double qtScale(xcb_connection_t *x)
{
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(x)).data->root;
    for (const QByteArray &line : property(x, root, XCB_ATOM_RESOURCE_MANAGER).split('\n')) {
        // 144 gives 1.5. Text that is no number reads as 0 and ends up as 1.
        if (line.startsWith("Xft.dpi:"))
            return std::max(line.mid(8).trimmed().toDouble() / 96, 1.0);
    }
    return 1;
}

double scaleUnknownToQt()
{
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> x(xcb_connect(nullptr, nullptr),
                                                                         &xcb_disconnect);
    if (xcb_connection_has_error(x.get()))
        return 1;
    // GTK's 2 with a font resolution of 96 gives 2; with 192 Qt already doubles, and 1 is left.
    return std::max(std::min(gtkScale(x.get()), 4) / qtScale(x.get()), 1.0);
}
