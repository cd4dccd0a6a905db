/*
 * Brings a window to the user's workspace and takes it back when the visit ends. The constructor
 * notes its workspace, its state and its upper neighbour before anything changes. `comeToUser()`
 * first puts a tiny keeper window on the old workspace, then moves the window over and below the
 * others. The destructor undoes this from those notes, asking the keeper for the workspace's
 * present number.
 */
#include "Platform/Linux/Terminals/WindowVisit.h"

#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/X11/XProperty.h"

using namespace std::chrono_literals;

constexpr auto managerTime = 2s;

// Empty if the window has no such property, so that callers can tell this from workspace 0.
static std::optional<quint32> workspaceOf(XConnection &x, xcb_window_t window)
{
    const QList<quint32> number = XProperty(x, window, x.ewmh()->_NET_WM_DESKTOP).numbers();
    return number.isEmpty() ? std::nullopt : std::optional(number.constFirst());
}

/// Neither seen nor given the keys.
static xcb_window_t createKeeper(XConnection &x, quint32 workspace)
{
    const xcb_window_t keeper = xcb_generate_id(x.xcb());
    xcb_create_window(x.xcb(), XCB_COPY_FROM_PARENT, keeper, x.root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    // All properties are set before the window is mapped, as the window manager reads them when it
    // first shows it. A user time of 0 asks for no focus.
    xcb_ewmh_set_wm_desktop(x.ewmh(), keeper, workspace);
    xcb_atom_t unlisted[] = {x.ewmh()->_NET_WM_STATE_SKIP_TASKBAR, x.ewmh()->_NET_WM_STATE_SKIP_PAGER};
    xcb_ewmh_set_wm_state(x.ewmh(), keeper, 2, unlisted);
    xcb_ewmh_set_wm_user_time(x.ewmh(), keeper, 0);
    // The first word is the flag for the input hint; the hint itself is the second word and stays
    // 0, which means no keys.
    const uint32_t takesNoInput[9] = {1}; // the only hint given
    xcb_change_property(x.xcb(), XCB_PROP_MODE_REPLACE, keeper, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 32, 9,
                        takesNoInput);
    xcb_map_window(x.xcb(), keeper);
    xcb_flush(x.xcb());
    return keeper;
}

static xcb_window_t nextAbove(XConnection &x, xcb_window_t window)
{
    const auto home = workspaceOf(x, window);
    const QList<quint32> stack = XProperty(x, x.root(), x.ewmh()->_NET_CLIENT_LIST_STACKING).numbers();
    // The list runs from bottom to top. With 5, 7, 9, 8 and 9 on another workspace, the answer for
    // 7 is 8. A window that isn't listed or is the topmost gets `XCB_NONE`.
    const auto above = std::find_if(std::ranges::find(stack, window), stack.end(), [&](xcb_window_t other) {
        return other != window && workspaceOf(x, other) == home;
    });
    return above == stack.end() ? XCB_NONE : *above;
}

WindowVisit::Home WindowVisit::homeOf(XConnection &x, xcb_window_t window)
{
    const QList<quint32> states = XProperty(x, window, x.ewmh()->_NET_WM_STATE).numbers();
    const bool isRolledUp = states.contains(x.ewmh()->_NET_WM_STATE_SHADED);
    // A rolled-up window may be marked hidden as well, so hidden counts as minimised only without
    // that.
    return {workspaceOf(x, window).value_or(0), isRolledUp,
            !isRolledUp && states.contains(x.ewmh()->_NET_WM_STATE_HIDDEN)};
}

WindowVisit::WindowVisit(XConnection &x, xcb_window_t window)
    : m_x(x), m_window(window), m_home(homeOf(x, window)), m_above(nextAbove(x, window))
{
}

WindowVisit::~WindowVisit()
{
    if (m_home.isMinimised) {
        constexpr uint32_t iconic = 3;
        xcb_ewmh_send_client_message(m_x.xcb(), m_window, m_x.root(), m_x.atom("WM_CHANGE_STATE"), 1, &iconic);
    }
    if (m_home.isRolledUp)
        roll(XCB_EWMH_WM_STATE_ADD);
    // If the window left workspace 3 and workspace 1 has vanished since, the keeper now reports 2,
    // and 2 is where the window belongs.
    const auto kept = m_keeper ? workspaceOf(m_x, m_keeper) : std::nullopt;
    if (const quint32 home = kept.value_or(m_home.workspace); workspaceOf(m_x, m_window) != home)
        move(home);
    // Only after the move, since the neighbour was chosen from the home workspace. The keeper goes
    // last, so that this workspace isn't empty in between.
    if (m_above)
        placeBelow(m_above);
    if (m_keeper)
        xcb_destroy_window(m_x.xcb(), m_keeper);
    m_x.catchUp(); // a connection that ends with unread events may take the last requests along
}

bool WindowVisit::comeToUser()
{
    const auto before = workspaceOf(m_x, m_window);
    const quint32 here = XProperty(m_x, m_x.root(), m_x.ewmh()->_NET_CURRENT_DESKTOP).numbers().value(0);
    if (m_home.isRolledUp)
        roll(XCB_EWMH_WM_STATE_REMOVE);
    if (!before || *before == here)
        return true;
    if (!m_keeper) {
        const xcb_window_t keeper = createKeeper(m_x, *before);
        const auto isInPlace = [&] {
            return XProperty(m_x, m_x.root(), m_x.ewmh()->_NET_CLIENT_LIST).numbers().contains(keeper);
        };
        // The window may leave only once the manager lists the keeper and has left it on the right
        // workspace. Otherwise nothing would hold the place.
        if (!holdsWithin(managerTime, isInPlace) || workspaceOf(m_x, keeper) != before) {
            xcb_destroy_window(m_x.xcb(), keeper);
            return false;
        }
        // Kept for later calls too: if the user changes workspace again, the keeper still marks
        // the first home.
        m_keeper = keeper;
    }
    if (!move(here))
        return false;
    placeBelow(XCB_NONE);
    return true;
}

/// Up or down. Its program gets no keys while only its title bar is shown.
void WindowVisit::roll(xcb_ewmh_wm_state_action_t change)
{
    xcb_ewmh_request_change_wm_state(m_x.ewmh(), m_x.screen(), m_window, change, m_x.ewmh()->_NET_WM_STATE_SHADED,
                                     XCB_NONE, XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER);
    xcb_flush(m_x.xcb());
}

/// `XCB_NONE` stands for all others.
void WindowVisit::placeBelow(xcb_window_t other)
{
    xcb_ewmh_request_restack_window(m_x.ewmh(), m_x.screen(), m_window, other, XCB_STACK_MODE_BELOW);
    xcb_flush(m_x.xcb());
}

bool WindowVisit::move(quint32 workspace)
{
    xcb_ewmh_request_change_wm_desktop(m_x.ewmh(), m_x.screen(), m_window, workspace,
                                       XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER);
    xcb_flush(m_x.xcb());
    return holdsWithin(managerTime, [&] { return workspaceOf(m_x, m_window) == workspace; });
}
