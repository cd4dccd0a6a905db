/*
 * Moves a window of any program to a given frame by asking the window manager, then watching until
 * the window is there. It first leaves full screen and maximised states, then asks for the place,
 * and asks again if the margins change meanwhile. If the window hasn't stirred at all, it is
 * maximised and restored, and the move is tried once more. Requests may be ignored, so each step
 * is judged by what the server then reports.
 */
#include "Platform/Linux/X11/X11Windows.h"

#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QMargins>

using namespace std::chrono_literals;

constexpr auto answerTime = 800ms; // for the window manager and the program

static QMargins marginsIn(XConnection &x, WindowId id, xcb_atom_t name)
{
    const QList<quint32> sides = XProperty(x, id, name).numbers(); // left, right, top, bottom
    // QMargins takes left, top, right, bottom: sides of 1, 2, 30, 4 become 1, 30, 2, 4. A missing
    // property gives zeros.
    return {int(sides.value(0)), int(sides.value(2)), int(sides.value(1)), int(sides.value(3))};
}

static bool isMaximised(XConnection &x, WindowId id)
{
    const QList<quint32> states = XProperty(x, id, x.ewmh()->_NET_WM_STATE).numbers();
    return states.contains(x.ewmh()->_NET_WM_STATE_MAXIMIZED_HORZ)
        || states.contains(x.ewmh()->_NET_WM_STATE_MAXIMIZED_VERT);
}

static bool leaveFullSize(XConnection &x, WindowId id)
{
    xcb_ewmh_connection_t &atoms = *x.ewmh();
    const auto isOrdinary = [&] {
        return !isMaximised(x, id)
            && !XProperty(x, id, atoms._NET_WM_STATE).numbers().contains(atoms._NET_WM_STATE_FULLSCREEN);
    };
    if (isOrdinary())
        return true;
    for (const xcb_atom_t state :
         {atoms._NET_WM_STATE_FULLSCREEN, atoms._NET_WM_STATE_MAXIMIZED_HORZ, atoms._NET_WM_STATE_MAXIMIZED_VERT}) {
        xcb_ewmh_request_change_wm_state(&atoms, x.screen(), id, XCB_EWMH_WM_STATE_REMOVE, state, XCB_NONE,
                                         XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER);
    }
    return holdsWithin(answerTime, isOrdinary);
}

/// KWin ignores the moves of a window that was snapped to a half or a corner of the screen, and no state tells of that.
/// One that was maximised and restored is an ordinary window again.
static bool leaveSnappedPlace(XConnection &x, WindowId id)
{
    xcb_ewmh_request_change_wm_state(x.ewmh(), x.screen(), id, XCB_EWMH_WM_STATE_ADD,
                                     x.ewmh()->_NET_WM_STATE_MAXIMIZED_HORZ, x.ewmh()->_NET_WM_STATE_MAXIMIZED_VERT,
                                     XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER);
    // Without the first wait, the window could still look ordinary, and leaving full size would
    // succeed before anything had happened.
    return holdsWithin(answerTime, [&] { return isMaximised(x, id); }) && leaveFullSize(x, id);
}

static std::optional<QRect> contentOf(XConnection &x, WindowId id)
{
    const auto size = x.reply(xcb_get_geometry_reply, xcb_get_geometry(x.xcb(), id));
    // The geometry's own position is relative to the parent, which may be the window manager's
    // frame, so the corner is translated to the root.
    const auto place = x.reply(xcb_translate_coordinates_reply, xcb_translate_coordinates(x.xcb(), id, x.root(), 0, 0));
    return size && place ? std::optional(QRect(place->dst_x, place->dst_y, size->width, size->height)) : std::nullopt;
}

// Up to five waits of 800 ms can follow one another here before it gives up.
bool X11Windows::place(WindowId id, const QRectF &frame)
{
    XConnection &x = *m_x;
    if (!x.isOpen() || !leaveFullSize(x, id))
        return false;
    const QRect outline = QRectF(frame.topLeft() * m_scale, frame.size() * m_scale).toRect();
    // Terminals round their size down to whole cells.
    const QList<quint32> hints = XProperty(x, id, XCB_ATOM_WM_NORMAL_HINTS).numbers();
    // Items 9 and 10 are the steps in which the program resizes: cells of 9 by 18 pixels allow a
    // difference of 11 and 20. Without hints 2 remains.
    const QSize slack(int(hints.value(9)) + 2, int(hints.value(10)) + 2);

    QMargins borders, shadow;
    const auto request = [&] {
        // The size asked for is that of the content, but the position is that of the outer corner,
        // so borders count only in the size. An outline 800 wide with borders of 1 and 1 asks for
        // 798; a left shadow of 20 moves x from 200 to 180.
        const QRect content = outline - borders + shadow;
        constexpr auto everything = xcb_ewmh_moveresize_window_opt_flags_t(0xf00);
        xcb_ewmh_request_moveresize_window(
            x.ewmh(), x.screen(), id, XCB_GRAVITY_NORTH_WEST, XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER, everything,
            quint32(outline.x() - shadow.left()), quint32(outline.y() - shadow.top()),
            quint32(std::max(content.width(), 1)), quint32(std::max(content.height(), 1)));
    };
    bool hasAsked = false;
    const auto isInPlace = [&] {
        // A window that has just left its full size gets its borders and shadow back a moment later.
        const QMargins bordersNow = marginsIn(x, id, x.ewmh()->_NET_FRAME_EXTENTS);
        const QMargins shadowNow = marginsIn(x, id, m_shadowName);
        // The first round must ask even if all margins are zero, as they would then equal the
        // initial ones.
        if (!std::exchange(hasAsked, true) || bordersNow != borders || shadowNow != shadow) {
            borders = bordersNow;
            shadow = shadowNow;
            request();
        }
        const auto content = contentOf(x, id);
        const QRect shown = content.value_or(QRect()) + borders - shadow;
        return content && (shown.topLeft() - outline.topLeft()).manhattanLength() <= 4
            && std::abs(shown.width() - outline.width()) <= slack.width()
            && std::abs(shown.height() - outline.height()) <= slack.height();
    };
    // Taken before the first request, to tell later whether the window has reacted.
    const auto before = contentOf(x, id);
    if (holdsWithin(answerTime, isInPlace))
        return true;
    // A window that moved or resized but missed the frame has not ignored the request, so the
    // detour would not help. One that is gone differs too.
    if (contentOf(x, id) != before || !leaveSnappedPlace(x, id))
        return false;
    // Makes the next round ask again even if the margins are the same as before.
    hasAsked = false;
    return holdsWithin(answerTime, isInPlace);
}
