/*
 * Listens to the X server's raw key and button events, and posts strokes, clicks and moves through
 * XTEST. Key numbers from the server are translated by m_meantKeys before they are reported, and
 * the keys of a chord are translated back before they are posted. Each posted stroke is noted in
 * m_posted before it is sent, so that handle can strike off its echo and not take it for the
 * user's. Reserved and kept keys share m_grabs, which pauses while strokes are posted. Without
 * XInput the constructor returns early, and neither listening nor grabs are set up.
 */
#include "Platform/Linux/X11/XKeys.h"

#include "Platform/Linux/X11/KeyMap.h"
#include "Platform/Log.h"

#include <QCoreApplication>
#include <QMetaMethod>
#include <QPointer>
#include <QRect>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include <xcb/xinput.h>
#include <xcb/xtest.h>

using namespace Qt::StringLiterals;

constexpr quint32 longestTap = 300; ///< in ms: a shorter press of Compose is meant to compose a letter

XKeys::XKeys(std::shared_ptr<XConnection> x, Clock &clock)
    : XKeyStrokes(clock), m_x(std::move(x)), m_characters(*m_x, clock)
{
    const auto extension = selectEvents(false);
    if (!extension) {
        log(u"[Hotkeys] no X server with XInput: hotkeys are off");
        return;
    }
    m_inputExtension = *extension;
    // Must come before adoptHeldKeys, which translates with this map.
    m_meantKeys.read(*m_x);
    m_x->listen(this, [this](const xcb_generic_event_t &event) { handle(event); });
    adoptHeldKeys();
    QCoreApplication::instance()->installNativeEventFilter(this);
}

// Names keys and buttons each time, also when only the moves change. The number returned is what
// handle compares events with, to know those of XInput.
std::optional<quint8> XKeys::selectEvents(bool withMoves)
{
    const auto extension =
        m_x->selectRawEvents(XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE
                             | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_RELEASE
                             | (withMoves ? XCB_INPUT_XI_EVENT_MASK_RAW_MOTION : 0));
    if (extension)
        xcb_flush(m_x->xcb());
    return extension;
}

/// Each move of the pointer wakes the program, so moves are asked for only while somebody listens.
void XKeys::connectNotify(const QMetaMethod &signal)
{
    if (signal == QMetaMethod::fromSignal(&Keys::pointerMoved))
        selectEvents(true);
}

// The server answers with one bit for each key: key 50 is bit 2 of byte 6. Without an answer the
// list is empty, as if nothing were held.
static QList<quint8> heldKeys(const XConnection &x)
{
    QList<quint8> keys;
    const auto held = x.reply(xcb_query_keymap_reply, xcb_query_keymap(x.xcb()));
    for (int xKey = 0; held && xKey < 256; ++xKey)
        if (held->keys[xKey / 8] & (1 << xKey % 8))
            keys << quint8(xKey);
    return keys;
}

// Reports the keys that were down before we listened as pressed at time 0. Otherwise their release
// would be ignored, as that of a key not known to be held.
void XKeys::adoptHeldKeys()
{
    for (const quint8 xKey : heldKeys(*m_x))
        press(m_meantKeys.meant(xKey), 0);
}

bool XKeys::canPost() const
{
    const auto *test = m_x->isOpen() ? xcb_get_extension_data(m_x->xcb(), &xcb_test_id) : nullptr;
    return test && test->present;
}

bool XKeys::postChord(const QList<KeyCode> &chord)
{
    return canPost() && postChord(chord, std::nullopt);
}

bool XKeys::postCharacter(char32_t character, const QList<KeyCode> &modifiers, quint32 window)
{
    const auto key = canPost() ? m_characters.keyFor(character) : std::nullopt;
    return key && postKey(*key, modifiers, window);
}

bool XKeys::postKey(const XCharacterKeys::Key &key, const QList<KeyCode> &modifiers, xcb_window_t window)
{
    QList<KeyCode> chord = modifiers;
    if (key.needsShift && modifiers.isEmpty()) // a shortcut has its own modifiers
        chord << Key::leftShift;
    // Unlike Shift, this is added to a shortcut too.
    if (key.needsAltGr)
        chord << Key::rightOption;
    return postChord(chord, key.xKey, window);
}

bool XKeys::postChordTo(quint32 window, const QList<KeyCode> &chord)
{
    return canPost() && postChord(chord, std::nullopt, window);
}

// An owner has one reservation at most, and a new one replaces it. The key is stored as it is
// meant, not where it lies, so that grabReserved can find its place again after a change of
// layout.
void XKeys::reserve(const void *owner, std::optional<KeyCombination> combination)
{
    const bool isKept = m_inputExtension && combination && combination->isSpare() && !ModifierKey::of(combination->key)
        && !(combination->modifiers & Modifier::function); // for the server Fn is no modifier
    const auto xKey = isKept ? KeyMap::xKey(combination->key) : std::nullopt;
    // A combination that cannot be kept, or none, ends the owner's earlier one. Grabs are cleared
    // only if there was one, so those that keep made for the same owner stay.
    if (xKey)
        m_reserved.insert(owner, {*xKey, XKeyGrabs::maskOf(combination->modifiers)});
    else if (m_reserved.remove(owner))
        m_grabs.set(owner, {});
    grabReserved();
}

/// Grabs the reserved keys at their present places: another layout may have the letter elsewhere.
void XKeys::grabReserved()
{
    for (const auto &[owner, press] : std::as_const(m_reserved).asKeyValueRange())
        m_grabs.set(owner, {{m_meantKeys.pressed(press.xKey), press.modifiers}});
}

// A grab works only for exactly the modifiers it names, so each key is grabbed with many sets of
// them: every mix of Shift, Mod1 and Mod5, both alone and together with the other modifiers held
// now. With Control held that makes 8 + 8 = 16 presses for each place of a key, with nothing held
// 8.
void XKeys::keep(const void *owner, const QList<KeyCode> &keys)
{
    if (!m_inputExtension)
        return;
    const auto pointer = m_x->reply(xcb_query_pointer_reply, xcb_query_pointer(m_x->xcb(), m_x->root()));
    const int spare = XCB_MOD_MASK_SHIFT | XCB_MOD_MASK_1 | XCB_MOD_MASK_5;
    const int held = pointer ? pointer->mask & 0xff & ~(spare | XKeyGrabs::locks) : 0;
    QList<XKeyGrabs::Press> presses;
    for (const KeyCode key : keys) {
        for (const quint8 xKey : m_meantKeys.allPressed(KeyMap::xKey(key).value_or(0))) {
            for (int modifiers = 0; modifiers <= 0xff; ++modifiers)
                if (const int others = modifiers & ~spare; others == 0 || others == held)
                    presses << XKeyGrabs::Press{xKey, uint16_t(modifiers)};
        }
    }
    m_grabs.set(owner, presses);
}

// Sends back at most one waiting press for each call. True means that there was one, even if it
// could not go yet, so the caller should ask again; false means that none is left.
bool XKeys::passOn(quint32 window)
{
    if (!m_waiting)
        m_waiting = m_wayBack.next();
    if (!m_waiting)
        return false;
    const KeyCode key = KeyMap::keyCode(m_meantKeys.meant(m_waiting->xKey));
    // The press stays in m_waiting, so the next call tries the same one again before it takes
    // another, and the order of the letters is kept.
    if (heldKeys(*m_x).contains(m_waiting->xKey) && !ModifierKey::of(key)) // the server would ignore it
        return true;
    const auto press = std::exchange(m_waiting, std::nullopt);
    // The chord is rebuilt from the modifiers of the moment when the key was pressed, not from
    // those held now. A mask of 5 is Shift (1) and Control (4), so both are pressed before the
    // key. Other bits, such as that of Caps Lock, add nothing.
    constexpr std::pair<int, KeyCode> modifiers[] = {{XCB_MOD_MASK_SHIFT, Key::leftShift},
                                                     {XCB_MOD_MASK_CONTROL, Key::leftControl},
                                                     {XCB_MOD_MASK_1, Key::leftOption},
                                                     {XCB_MOD_MASK_4, Key::leftCommand},
                                                     {XCB_MOD_MASK_5, Key::rightOption}};
    QList<KeyCode> chord;
    for (const auto &[bit, modifier] : modifiers)
        if (press->modifiers & bit)
            chord << modifier;
    // A modifier is taken from the queue but not posted, since the presses after it bring their
    // own mask.
    if (!ModifierKey::of(key))
        postChord(chord, press->xKey, window);
    return true;
}

void XKeys::keepMenusClosed()
{
    if (!canPost())
        return;
    // Remembered for handle, which needs it when Compose is released. The key posted below does
    // not clear it, as its echo is struck off before handle gets that far.
    m_composeKey = m_characters.composeKeyAmong(heldKeys(*m_x));
    // Not for AltGr, which opens no menu: a key press now would end the accent that the user is composing.
    const auto pointer = m_x->reply(xcb_query_pointer_reply, xcb_query_pointer(m_x->xcb(), m_x->root()));
    if (pointer && pointer->mask & (XCB_MOD_MASK_1 | XCB_MOD_MASK_4))
        postKeyWithoutMeaning();
}

void XKeys::postKeyWithoutMeaning()
{
    if (const auto xKey = m_characters.keyWithoutMeaning())
        post({{*xKey, true}, {*xKey, false}});
}

// Buttons 4 and above, such as the wheel, do not count. Without an answer none is held.
bool XKeys::isButtonHeld() const
{
    const auto pointer = m_x->reply(xcb_query_pointer_reply, xcb_query_pointer(m_x->xcb(), m_x->root()));
    return pointer && (pointer->mask & (XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3));
}

std::optional<QPoint> XKeys::pointer() const
{
    const auto pointer = m_x->reply(xcb_query_pointer_reply, xcb_query_pointer(m_x->xcb(), m_x->root()));
    return pointer ? std::optional(QPoint(pointer->root_x, pointer->root_y)) : std::nullopt;
}

// Coordinates travel as 16 bits with a sign: 40000 would arrive as -25536, so such points are
// refused. The server keeps the pointer on the screen, and reading it back tells whether it really
// got there.
bool XKeys::movePointer(QPoint point)
{
    return canPost() && QRect(0, 0, INT16_MAX, INT16_MAX).contains(point) && fake(XCB_MOTION_NOTIFY, 0, point)
        && pointer() == point;
}

bool XKeys::postLeftButton(bool isDown)
{
    if (!canPost())
        return false;
    // For a left-handed user the server swaps the buttons, also of a posted click.
    quint8 button = XCB_BUTTON_INDEX_1;
    // Entry 2 of the map is what the third button counts as. With a map of 3, 2, 1 a posted button
    // 3 arrives as button 1, the left one.
    if (const auto map = m_x->reply(xcb_get_pointer_mapping_reply, xcb_get_pointer_mapping(m_x->xcb()));
        map && map->map_len >= 3 && xcb_get_pointer_mapping_map(map.get())[2] == XCB_BUTTON_INDEX_1)
        button = XCB_BUTTON_INDEX_3;
    // Clicks that the user made before are handled while m_isClicking is still false, and so are
    // reported. The second catchUp handles our own while it is true, so that nobody takes it for
    // his.
    m_x->catchUp();
    const QScopedValueRollback clicking(m_isClicking, true);
    const bool isTaken = fake(isDown ? XCB_BUTTON_PRESS : XCB_BUTTON_RELEASE, button);
    m_x->catchUp();
    return isTaken;
}

void XKeys::keepDragsFromWindows(bool keeps)
{
    if (!m_inputExtension)
        return;
    const auto pointer = m_x->reply(xcb_query_pointer_reply, xcb_query_pointer(m_x->xcb(), m_x->root()));
    const uint32_t any = XCB_INPUT_MODIFIER_MASK_ANY, held = pointer ? pointer->mask & 0xff : 0;
    // During a grab only the events that it names are reported. The press itself is reported before the grab begins.
    const uint32_t heard = XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_RELEASE | XCB_INPUT_XI_EVENT_MASK_RAW_TOUCH_END;
    // An earlier grab is removed first, whatever modifiers it was made with. The new one works
    // only with the modifiers held at this moment, so it has to be asked for again when they
    // change.
    for (const uint32_t button : {XCB_BUTTON_INDEX_1, XCB_BUTTON_INDEX_3}) {
        xcb_input_xi_passive_ungrab_device(m_x->xcb(), m_x->root(), button, XCB_INPUT_DEVICE_ALL_MASTER, 1,
                                           XCB_INPUT_GRAB_TYPE_BUTTON, &any);
        if (keeps)
            xcb_discard_reply(m_x->xcb(),
                              xcb_input_xi_passive_grab_device(m_x->xcb(), XCB_CURRENT_TIME, m_x->root(), XCB_NONE,
                                                               button, XCB_INPUT_DEVICE_ALL_MASTER, 1, 1,
                                                               XCB_INPUT_GRAB_TYPE_BUTTON, XCB_INPUT_GRAB_MODE_22_ASYNC,
                                                               XCB_INPUT_GRAB_MODE_22_ASYNC,
                                                               XCB_INPUT_GRAB_OWNER_NO_OWNER, &heard, &held)
                                  .sequence);
    }
    xcb_flush(m_x->xcb());
}

// The check waits for the server's verdict, so the event has been made or refused when this
// returns.
bool XKeys::fake(quint8 type, quint8 detail, QPoint point)
{
    const auto asked = xcb_test_fake_input_checked(m_x->xcb(), type, detail, XCB_CURRENT_TIME, XCB_NONE,
                                                   qint16(point.x()), qint16(point.y()), 0);
    return !XReply<xcb_generic_error_t>(xcb_request_check(m_x->xcb(), asked));
}

// All requests are sent before the first answer is awaited. The server takes them in order, so
// nextFocus gets the focus right behind the last stroke and not a round trip later.
bool XKeys::fake(const QList<Posted> &strokes, xcb_window_t nextFocus)
{
    QList<xcb_void_cookie_t> asked;
    for (const auto [xKey, isDown] : strokes)
        asked << xcb_test_fake_input_checked(m_x->xcb(), isDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE, xKey,
                                             XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
    if (nextFocus)
        xcb_set_input_focus(m_x->xcb(), XCB_INPUT_FOCUS_PARENT, nextFocus, XCB_CURRENT_TIME);
    bool isTaken = true;
    // The check stands before isTaken so that it is made for each request, also after one has
    // failed.
    for (const xcb_void_cookie_t each : asked)
        isTaken = !XReply<xcb_generic_error_t>(xcb_request_check(m_x->xcb(), each)) && isTaken;
    return isTaken;
}

/// Sends the strokes to a window that has the focus only meanwhile. The focus goes back at once, without waiting for
/// the window to read the strokes: otherwise the user's next letter could go there too.
bool XKeys::fakeInto(xcb_window_t window, const QList<Posted> &strokes)
{
    xcb_grab_server(m_x->xcb()); // so that no window manager moves the focus meanwhile
    // Runs on every way out. Without the flush the ungrab could stay in our buffer, and all other
    // programs would stand still meanwhile.
    const auto release = qScopeGuard([this] {
        xcb_ungrab_server(m_x->xcb());
        xcb_flush(m_x->xcb());
    });
    const xcb_window_t former = m_x->focus();
    // Without a former focus there is nothing to give back, and the server refuses the focus to a
    // window that is not viewable.
    if (former == XCB_NONE || !m_x->isInView(window))
        return false;
    // The focus is already in that window or in a child of it, so it need not move.
    if (m_x->withParents(former).contains(window))
        return fake(strokes);
    xcb_set_input_focus(m_x->xcb(), XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
    return fake(strokes, former);
}

// Held modifiers are released first, or they would join the chord. If the user holds Shift,
// Control+V becomes: Shift up, Control down, V down, V up, Control up. Shift is not pressed again
// afterwards. A code without a key fails the whole chord before anything is sent.
bool XKeys::postChord(const QList<KeyCode> &chord, std::optional<quint8> lastXKey, xcb_window_t window)
{
    QList<quint8> xKeys;
    for (const KeyCode code : chord) {
        const auto xKey = KeyMap::xKey(code);
        if (!xKey)
            return false;
        xKeys << m_meantKeys.pressed(*xKey);
    }
    // This is already the server's number for the place of the key, so it is not translated.
    if (lastXKey)
        xKeys << *lastXKey;

    QList<Posted> strokes;
    for (const quint8 xKey : heldKeys(*m_x)) {
        if (ModifierKey::of(KeyMap::keyCode(m_meantKeys.meant(xKey))))
            strokes << Posted{xKey, false};
    }
    for (const quint8 xKey : xKeys)
        strokes << Posted{xKey, true};
    for (auto xKey = xKeys.rbegin(); xKey != xKeys.rend(); ++xKey)
        strokes << Posted{*xKey, false};
    return post(strokes, window);
}

bool XKeys::post(const QList<Posted> &strokes, xcb_window_t window)
{
    {
        // Noted before sending, since an echo that came first would pass for a stroke of the user.
        const std::scoped_lock lock(m_guard);
        m_posted << strokes;
    }
    QList<quint8> xKeys;
    for (const Posted &stroke : strokes)
        xKeys << stroke.xKey;
    // Otherwise our own grabs could catch the strokes that we post.
    const XKeyGrabs::Pause pause(m_grabs, xKeys);
    // XTEST is the second choice, used only if m_wayBack does not take the strokes. A window of 0
    // then means whichever has the focus.
    bool isTaken = m_wayBack.post(strokes, window);
    if (!isTaken) {
        const XWayBack::Pause ownKeys(m_wayBack);
        isTaken = window ? fakeInto(window, strokes) : fake(strokes);
    }
    // Posted strokes that have not been reported by then never will be. They must not hide the user's next stroke.
    QMetaObject::invokeMethod(
        this,
        [this, strokes] {
            // Echoes that have arrived are struck off by handle first, so that only the rest is
            // removed below.
            m_x->catchUp();
            for (const Posted &stroke : strokes)
                strikeOff(stroke);
        },
        Qt::QueuedConnection);
    // On a broken connection xcb reports no errors for the requests, which would look like
    // success.
    return isTaken && m_x->isOpen();
}

// Removes a single entry, so a key posted twice is good for two echoes. True means that the stroke
// was ours.
bool XKeys::strikeOff(Posted stroke)
{
    const std::scoped_lock lock(m_guard);
    return m_posted.removeOne(stroke);
}

void XKeys::handle(const xcb_generic_event_t &event)
{
    // The keys may have moved. The map is read first, because grabReserved looks up the new places
    // in it.
    if (event.response_type == XCB_MAPPING_NOTIFY) {
        m_meantKeys.read(*m_x);
        grabReserved();
    }
    const auto &raw = reinterpret_cast<const xcb_input_raw_key_press_event_t &>(event);
    // The top bit only marks events sent by another client, so it is masked out. Until this check
    // has passed, the fields of raw mean nothing.
    if ((event.response_type & 0x7f) != XCB_GE_GENERIC || raw.extension != m_inputExtension)
        return;
    if (raw.event_type == XCB_INPUT_RAW_MOTION) {
        // Nothing here reacts when the last listener leaves. The next move finds nobody and turns
        // the moves off.
        if (isSignalConnected(QMetaMethod::fromSignal(&Keys::pointerMoved)))
            Q_EMIT pointerMoved();
        else
            selectEvents(false);
        return;
    }
    const bool isButton =
        raw.event_type == XCB_INPUT_RAW_BUTTON_PRESS || raw.event_type == XCB_INPUT_RAW_BUTTON_RELEASE;
    // Buttons are not in m_posted; for them m_isClicking tells ours from the user's.
    if (!isButton && strikeOff({quint8(raw.detail), raw.event_type == XCB_INPUT_RAW_KEY_PRESS}))
        return;
    if (isButton && !m_isClicking && (raw.detail == XCB_BUTTON_INDEX_1 || raw.detail == XCB_BUTTON_INDEX_3))
        Q_EMIT buttonChanged(raw.event_type == XCB_INPUT_RAW_BUTTON_PRESS);
    if (raw.event_type == XCB_INPUT_RAW_KEY_PRESS) {
        // If Compose goes down at 5000, is remembered by keepMenusClosed and comes up at 5400 with
        // no press between, 400 ms is more than a tap, and the key without meaning is posted. At
        // 5200 it is a tap and is left alone. Any other press forgets Compose.
        m_pressedAt = raw.time;
        m_composeKey.reset();
        press(m_meantKeys.meant(quint8(raw.detail)), raw.time);
    } else if (raw.event_type == XCB_INPUT_RAW_KEY_RELEASE) {
        // Compose was held for something else. The program in front still waits for letters to compose, and would
        // swallow the next one, or a paste.
        if (m_composeKey == raw.detail && raw.time - m_pressedAt > longestTap)
            postKeyWithoutMeaning();
        release(m_meantKeys.meant(quint8(raw.detail)), raw.time);
    } else if (raw.event_type == XCB_INPUT_RAW_BUTTON_PRESS && raw.detail == XCB_BUTTON_INDEX_1 && !m_isClicking) {
        Q_EMIT leftButtonPressed();
    }
}

/// A press in one of Brillhaven's windows arrives twice: as a raw event, and through Qt. The listeners get the raw
/// event first, and decide whether Qt gets its own.
bool XKeys::nativeEventFilter(const QByteArray &type, void *message, qintptr *)
{
    const auto *event = static_cast<const xcb_key_press_event_t *>(message);
    // The event is read only once its type is known. One sent by another client has the top bit
    // set, differs from XCB_KEY_PRESS and goes on to Qt.
    if (type != "xcb_generic_event_t" || event->response_type != XCB_KEY_PRESS)
        return false;
    // The raw event must have gone through handle by now, or isSwallowed would answer for the
    // press before this one.
    m_x->catchUp();
    return isSwallowed(m_meantKeys.meant(event->detail));
}
