#include "Platform/Linux/XKeys.h"

#include "Platform/Log.h"

#include <QCoreApplication>

#include <xcb/xinput.h>

XKeys::XKeys(std::shared_ptr<XConnection> x, Clock &clock) : XKeyStrokes(clock), m_x(std::move(x))
{
    const auto *input = m_x->isOpen() ? xcb_get_extension_data(m_x->xcb(), &xcb_input_id) : nullptr;
    if (!input || !input->present) {
        log(u"[Hotkeys] no X server with XInput: hotkeys are off");
        return;
    }
    m_inputExtension = input->major_opcode;
    m_x->listen(this, [this](const xcb_generic_event_t &event) { handle(event); });
    selectRawEvents();
    adoptHeldKeys();
    QCoreApplication::instance()->installNativeEventFilter(this);
}

void XKeys::selectRawEvents()
{
    xcb_connection_t *x = m_x->xcb();
    // Below version 2.1 the events stop while another program grabs the keyboard.
    xcb_discard_reply(x, xcb_input_xi_query_version(x, 2, 2).sequence);
    const struct
    {
        xcb_input_event_mask_t head{XCB_INPUT_DEVICE_ALL_MASTER, 1};
        uint32_t events = XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE
            | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS;
    } wanted;
    xcb_input_xi_select_events(x, m_x->root(), 1, &wanted.head);
}

void XKeys::adoptHeldKeys()
{
    const auto held = m_x->reply(xcb_query_keymap_reply, xcb_query_keymap(m_x->xcb()));
    for (int xKey = 0; held && xKey < 256; ++xKey)
        if (held->keys[xKey / 8] & (1 << xKey % 8))
            press(quint8(xKey), 0);
}

void XKeys::handle(const xcb_generic_event_t &event)
{
    const auto &raw = reinterpret_cast<const xcb_input_raw_key_press_event_t &>(event);
    if ((event.response_type & 0x7f) != XCB_GE_GENERIC || raw.extension != m_inputExtension)
        return;
    if (raw.event_type == XCB_INPUT_RAW_KEY_PRESS)
        press(quint8(raw.detail), raw.time);
    else if (raw.event_type == XCB_INPUT_RAW_KEY_RELEASE)
        release(quint8(raw.detail), raw.time);
    else if (raw.event_type == XCB_INPUT_RAW_BUTTON_PRESS && raw.detail == XCB_BUTTON_INDEX_1)
        Q_EMIT leftButtonPressed();
}

/// A press in one of our windows arrives twice, raw and through Qt. The listeners hear the raw one and decide first.
bool XKeys::nativeEventFilter(const QByteArray &type, void *message, qintptr *)
{
    const auto *event = static_cast<const xcb_key_press_event_t *>(message);
    if (type != "xcb_generic_event_t" || event->response_type != XCB_KEY_PRESS)
        return false;
    m_x->catchUp();
    return isSwallowed(event->detail);
}
