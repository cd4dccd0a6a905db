/*
 * Grabs the user's keyboards over an X connection of its own, where his strokes then queue up, and
 * replays them through XTEST at the end. The constructor grabs before it returns; a thread then
 * waits for letGo(), a hanging event loop or the longest hold, whichever comes first, and passes
 * the strokes on around the ungrabbing. letGo() ends the wait and collects the keys still down
 * from the thread's future. Without a connection nothing is held and that list is empty.
 */
#include "Platform/Linux/X11/XTypingHold.h"

#include "Platform/Linux/X11/XConnection.h"
#include "Platform/Linux/X11/XStandstillLimit.h"

#include <QCoreApplication>

#include <xcb/xinput.h>
#include <xcb/xtest.h>

#include <atomic>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto longestHang = 1s;
constexpr auto longestHold = 5s; // a dictated word takes a quarter of a second, an order to an agent one half

namespace {

struct Disconnect
{
    void operator()(xcb_connection_t *x) const { xcb_disconnect(x); }
};
using Line = std::unique_ptr<xcb_connection_t, Disconnect>;

} // namespace

/// Who grabs one of the keyboards, and not the one that all programs hear, alone hears that. Ours are posted by another.
static QList<xcb_input_device_id_t> grabKeyboards(xcb_connection_t *x)
{
    QList<xcb_input_device_id_t> grabbed;
    const XReply<xcb_input_xi_query_device_reply_t> devices(
        xcb_input_xi_query_device_reply(x, xcb_input_xi_query_device(x, XCB_INPUT_DEVICE_ALL), nullptr));
    if (!devices)
        return grabbed;
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(x)).data->root;
    const uint32_t heard = XCB_INPUT_XI_EVENT_MASK_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_KEY_RELEASE;
    for (auto each = xcb_input_xi_query_device_infos_iterator(devices.get()); each.rem;
         xcb_input_xi_device_info_next(&each)) {
        const QLatin1String name(xcb_input_xi_device_info_name(each.data), each.data->name_len);
        // The XTEST keyboard must stay free: the strokes are replayed through it, and would
        // otherwise land in our own grab.
        if (each.data->type != XCB_INPUT_DEVICE_TYPE_SLAVE_KEYBOARD || name.contains("XTEST"_L1))
            continue;
        const auto asked = xcb_input_xi_grab_device(x, root, XCB_CURRENT_TIME, XCB_NONE, each.data->deviceid,
                                                    XCB_INPUT_GRAB_MODE_22_ASYNC, XCB_INPUT_GRAB_MODE_22_ASYNC,
                                                    XCB_INPUT_GRAB_OWNER_NO_OWNER, 1, &heard);
        const XReply<xcb_input_xi_grab_device_reply_t> grab(xcb_input_xi_grab_device_reply(x, asked, nullptr));
        if (grab && grab->status == XCB_GRAB_STATUS_SUCCESS)
            grabbed << each.data->deviceid;
    }
    return grabbed;
}

// Replays the strokes that have queued up and keeps `stillDown` in step. A key is removed before
// it is added, so one that repeats is listed once: 38 down, 39 down, 38 up leaves 39.
static void passOn(xcb_connection_t *x, QList<quint8> &stillDown)
{
    const auto catchUp = [x] {
        std::free(xcb_get_input_focus_reply(x, xcb_get_input_focus(x), nullptr)); // any question: its answer comes last
    };
    catchUp();
    while (const XReply<xcb_generic_event_t> event{xcb_poll_for_queued_event(x)}) {
        const auto &stroke = reinterpret_cast<const xcb_input_key_press_event_t &>(*event);
        if ((event->response_type & 0x7f) != XCB_GE_GENERIC)
            continue;
        const auto xKey = quint8(stroke.detail);
        const bool isDown = stroke.event_type == XCB_INPUT_KEY_PRESS;
        xcb_test_fake_input(x, isDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE, xKey, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        stillDown.removeOne(xKey);
        if (isDown)
            stillDown << xKey;
    }
    // Makes sure that the server has dealt with the replayed strokes before the caller goes on.
    // Strokes that come in with this answer stay queued for the next call.
    catchUp();
}

XTypingHold::XTypingHold()
{
    Line line(xcb_connect(nullptr, nullptr));
    if (xcb_connection_has_error(line.get()))
        return;
    auto limit = std::make_unique<XStandstillLimit>(line.get());
    const QList<xcb_input_device_id_t> keyboards = grabKeyboards(line.get());
    // The thread must start at once: a deferred task would first run in letGo(), and neither time
    // limit would work until then.
    m_stillDown = std::async(std::launch::async, [this, keyboards, line = std::move(line), limit = std::move(limit)] {
        const auto isLoopAlive = std::make_shared<std::atomic_bool>(true);
        auto hanging = 0ms;
        for (auto held = 0ms;
             held < longestHold && hanging < longestHang && !m_isOver.try_acquire_for(XStandstillLimit::beat);
             held += XStandstillLimit::beat) {
            limit->proveLife();
            hanging += XStandstillLimit::beat;
            // The event loop sets the flag again when it gets to the queued call, so at most one
            // call is pending. Once it hangs, five beats of 200 ms without an answer bring
            // `hanging` to one second and end the hold. The flag is shared because the call may
            // run after this thread has ended.
            if (isLoopAlive->exchange(false)) {
                hanging = 0ms;
                QMetaObject::invokeMethod(QCoreApplication::instance(), [isLoopAlive] { *isLoopAlive = true; });
            }
        }
        QList<quint8> stillDown;
        passOn(line.get(), stillDown); // before he can type on
        for (const xcb_input_device_id_t keyboard : keyboards)
            xcb_input_xi_ungrab_device(line.get(), XCB_CURRENT_TIME, keyboard);
        // Catches what he typed between the first pass and the ungrabbing.
        passOn(line.get(), stillDown);
        return stillDown;
    });
}

// The semaphore is released first, or get() would wait for a time limit. A second call, as from
// the destructor, finds the future used up and returns an empty list.
QList<quint8> XTypingHold::letGo()
{
    m_isOver.release();
    return m_stillDown.valid() ? m_stillDown.get() : QList<quint8>();
}
