/*
 * Grabs the key presses of all owners on the root window. `set` and `Pause` share one mutex and
 * treat the grabs as a whole: `ungrab` removes them all, and `grab` makes them anew from
 * `m_presses`. While a `Pause` lives, `set` waits in other threads, and the pausing thread must
 * not call it.
 */
#include "Platform/Linux/X11/XKeyGrabs.h"

#include <algorithm>

uint16_t XKeyGrabs::maskOf(ModifierFlags flags)
{
    constexpr std::pair<ModifierFlags, xcb_mod_mask_t> masks[] = {{Modifier::shift, XCB_MOD_MASK_SHIFT},
                                                                  {Modifier::control, XCB_MOD_MASK_CONTROL},
                                                                  {Modifier::option, XCB_MOD_MASK_1},
                                                                  {Modifier::command, XCB_MOD_MASK_4}};
    uint16_t mask = 0;
    for (const auto &[flag, bit] : masks)
        mask |= flags & flag ? bit : 0;
    return mask;
}

void XKeyGrabs::set(const void *owner, const QList<Press> &presses)
{
    const std::scoped_lock lock(m_guard);
    // An unknown owner counts as one with an empty list, so clearing what was never set doesn't
    // even open the connection.
    if (m_presses.value(owner) == presses)
        return;
    if (presses.isEmpty())
        m_presses.remove(owner);
    else
        m_presses.insert(owner, presses);
    if (!m_x)
        m_x = std::make_unique<XConnection>();
    ungrab();
    grab();
}

void XKeyGrabs::ungrab()
{
    xcb_ungrab_key(m_x->xcb(), XCB_GRAB_ANY, m_x->root(), XCB_MOD_MASK_ANY);
    waitForServer();
}

void XKeyGrabs::grab()
{
    for (const QList<Press> &presses : std::as_const(m_presses)) {
        for (const auto [xKey, modifiers] : presses) {
            // A grab fits only its exact modifiers, so each press is grabbed four times: plain,
            // with Caps Lock, with Num Lock and with both.
            for (const int on : {0, int(XCB_MOD_MASK_LOCK), int(XCB_MOD_MASK_2), locks})
                xcb_grab_key(m_x->xcb(), false, m_x->root(), uint16_t(modifiers | on), xKey, XCB_GRAB_MODE_ASYNC,
                             XCB_GRAB_MODE_ASYNC);
        }
    }
    waitForServer();
}

/// Waits until the server has done this: requests on other connections, such as a key press, could otherwise come
/// first.
void XKeyGrabs::waitForServer() const
{
    m_x->reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_x->xcb()));
}

XKeyGrabs::Pause::Pause(XKeyGrabs &grabs, const QList<quint8> &xKeys) : m_grabs(grabs), m_lock(grabs.m_guard)
{
    // A press can be found only after `set` has made the connection, so `ungrab` has one to use.
    m_isNeeded = std::ranges::any_of(std::as_const(grabs.m_presses), [&](const QList<Press> &presses) {
        return std::ranges::any_of(presses, [&](const Press &press) { return xKeys.contains(press.xKey); });
    });
    if (m_isNeeded)
        grabs.ungrab();
}

// The lock is a member and outlasts this body, so the grabs are back before a waiting `set` goes
// on.
XKeyGrabs::Pause::~Pause()
{
    if (m_isNeeded)
        m_grabs.grab();
}
