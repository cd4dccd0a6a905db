/*
 * Follows the user's keys through raw XInput events and posts chords through XTEST. Posted strokes
 * come back as raw events too, so post() notes them in m_posted and handle() strikes them off
 * instead of taking them for the user's. What remains goes to press() and release() of the base
 * class, and the event filter keeps swallowed presses from Qt.
 */
#include "Platform/Linux/XKeys.h"

#include "Platform/Linux/KeyMap.h"
#include "Platform/Log.h"

#include <QCoreApplication>

#include <xcb/xinput.h>
#include <xcb/xtest.h>

XKeys::XKeys(std::shared_ptr<XConnection> x, Clock &clock) : XKeyStrokes(clock), m_x(std::move(x))
{
    const auto extension =
        m_x->selectRawEvents(XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE
                             | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS);
    if (!extension) {
        log(u"[Hotkeys] no X server with XInput: hotkeys are off");
        return;
    }
    m_inputExtension = *extension;
    m_x->listen(this, [this](const xcb_generic_event_t &event) { handle(event); });
    // Keys that are already down send no new press. They are asked for after the events have been
    // selected, so that a press in between isn't missed.
    adoptHeldKeys();
    QCoreApplication::instance()->installNativeEventFilter(this);
}

static QList<quint8> heldKeys(const XConnection &x)
{
    QList<quint8> keys;
    const auto held = x.reply(xcb_query_keymap_reply, xcb_query_keymap(x.xcb()));
    // The answer has one bit for each key: key 38 is bit 6 of byte 4.
    for (int xKey = 0; held && xKey < 256; ++xKey)
        if (held->keys[xKey / 8] & (1 << xKey % 8))
            keys << quint8(xKey);
    return keys;
}

void XKeys::adoptHeldKeys()
{
    for (const quint8 xKey : heldKeys(*m_x))
        press(xKey, 0);
}

// Nothing is sent unless all keys can be mapped, so no chord stops halfway. Modifiers that the
// user holds are released first, or they would join in: with Shift held, Ctrl+V becomes Shift up,
// Ctrl down, V down, V up, Ctrl up.
bool XKeys::postChord(const QList<KeyCode> &chord)
{
    const auto *test = m_x->isOpen() ? xcb_get_extension_data(m_x->xcb(), &xcb_test_id) : nullptr;
    if (!test || !test->present
        || !std::ranges::all_of(chord, [](KeyCode code) { return KeyMap::xKey(code).has_value(); }))
        return false;

    QList<Posted> strokes;
    for (const quint8 xKey : heldKeys(*m_x)) {
        if (ModifierKey::of(KeyMap::keyCode(xKey)))
            strokes << Posted{xKey, false};
    }
    for (const KeyCode code : chord)
        strokes << Posted{*KeyMap::xKey(code), true};
    for (auto code = chord.rbegin(); code != chord.rend(); ++code)
        strokes << Posted{*KeyMap::xKey(*code), false};
    return post(strokes);
}

bool XKeys::post(const QList<Posted> &strokes)
{
    {
        // Noted before they are sent, as they may come back at once.
        const std::scoped_lock lock(m_guard);
        m_posted << strokes;
    }
    bool isTaken = true;
    for (const auto [xKey, isDown] : strokes) {
        const auto asked = xcb_test_fake_input_checked(m_x->xcb(), isDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE, xKey,
                                                       XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        // The check stands before the `&&`, so each stroke is checked even after one has been
        // refused.
        isTaken = !XReply<xcb_generic_error_t>(xcb_request_check(m_x->xcb(), asked)) && isTaken;
    }
    // What has not come back by now never will, and must not be mistaken for the user's next stroke.
    QMetaObject::invokeMethod(
        this,
        [this, strokes] {
            m_x->catchUp();
            for (const Posted &stroke : strokes)
                strikeOff(stroke);
        },
        Qt::QueuedConnection);
    // On a broken connection the checks report no error, hence the second condition.
    return isTaken && m_x->isOpen();
}

bool XKeys::strikeOff(Posted stroke)
{
    const std::scoped_lock lock(m_guard);
    // Removes one entry at a time, so a stroke posted twice absorbs two events.
    return m_posted.removeOne(stroke);
}

void XKeys::handle(const xcb_generic_event_t &event)
{
    const auto &raw = reinterpret_cast<const xcb_input_raw_key_press_event_t &>(event);
    // Extensions share this event type; the opcode tells XInput's apart.
    if ((event.response_type & 0x7f) != XCB_GE_GENERIC || raw.extension != m_inputExtension)
        return;
    if (raw.event_type != XCB_INPUT_RAW_BUTTON_PRESS
        && strikeOff({quint8(raw.detail), raw.event_type == XCB_INPUT_RAW_KEY_PRESS}))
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
    // The type is compared first, since `message` points to an X event only if it matches.
    if (type != "xcb_generic_event_t" || event->response_type != XCB_KEY_PRESS)
        return false;
    // Qt's copy may come first. This lets handle() see the raw press, so that the decision has
    // been made when it is asked for.
    m_x->catchUp();
    return isSwallowed(event->detail);
}
