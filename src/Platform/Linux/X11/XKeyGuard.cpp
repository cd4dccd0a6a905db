#include "Platform/Linux/X11/XKeyGuard.h"

#include "Platform/Children/OpeningMark.h"
#include "Platform/Linux/X11/KeyGuardRules.h"
#include "Platform/Linux/X11/KeyMap.h"
#include "Platform/Linux/X11/WindowOrigin.h"
#include "Platform/Linux/X11/XProperty.h"
#include "Platform/Linux/X11/XStandstillLimit.h"

#include <QEventLoop>
#include <QGuiApplication>
#include <QHash>
#include <QPoint>
#include <QSet>
#include <QTimer>
#include <QWindow>

#include <xcb/xinput.h>

#include <chrono>
#include <latch>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Event = KeyGuardRules::Event;
using Press = KeyGuardRules::Press;
using Time = KeyGuardRules::Time;
using Verdict = KeyGuardRules::Verdict;

constexpr auto clickTime = 500ms; // until the window manager has moved the keys, also on a busy machine
constexpr auto longestStandstill = 3s; // a window manager that opens a window may have the server to itself for long
constexpr quint32 inputHint = 1; // of WM_HINTS: whether it takes keys follows
constexpr quint32 firstOfWheel = 4, lastOfWheel = 7; // buttons
constexpr int mostReturns = 40; // a program or window manager may insist

/// Any key with these is for a text. Window managers keep chords with Alt and Super, some for each window.
constexpr int textModifiers[] = {XCB_MOD_MASK_SHIFT, XCB_MOD_MASK_LOCK, XCB_MOD_MASK_CONTROL,
                                 XCB_MOD_MASK_2,     XCB_MOD_MASK_3,    XCB_MOD_MASK_5};

namespace {

/// A window that may not have the keys yet.
struct Stranger
{
    Time since;
    QPoint pointer; ///< where it was before the window was seen
    bool isNew = false; ///< he may have opened it, however slowly it came
    bool raisesItself = false; ///< as a program that runs already does with what it is given to open
    bool isRefused = false; ///< what insists once may do so again
    bool opensWithoutKeys = false;
};

/// Tells the rules what happens, and does what they say.
class Watch
{
public:
    /// `own` is a window of ours, or none.
    Watch(Windows::KeysStay stay, const XKeyGuard::Returned &returned, const XKeyGuard::Now &now,
          const std::atomic<Time> &hisSince, const std::atomic_bool &hasEnded, std::atomic_bool &isWriting,
          xcb_window_t own);

    /// With what he pressed before he is followed elsewhere.
    void catchUp();
    void turnTo(xcb_window_t window);
    void passTo(xcb_window_t window);
    void leaveOut(xcb_window_t window);
    /// Of an older window that has them while he does not write.
    void takeKeysBack();

private:
    void handle(const xcb_generic_event_t &event);
    void noteModifiers();
    void hearKey(quint8 xKey, bool isDown);
    Press pressOf(quint8 xKey) const;
    void hearPress(quint8 xKey);
    void hearFocus(xcb_window_t window);
    void hearFocusGone();
    void hearStroke(const xcb_key_press_event_t &stroke);
    Verdict verdict(xcb_window_t window, Event event);
    void guard(xcb_window_t window, bool isNew);
    void hear(xcb_window_t window, bool isNew);
    bool keepsNewFromKeys() const;
    bool followsOurs(xcb_window_t window);
    void openWithoutKeys(xcb_window_t window);
    void catchStrokes(xcb_window_t window);
    void leave(xcb_window_t window);
    void giveBack(xcb_window_t taker);
    /// `left` is the window that has just been found to be his.
    void notePlace(xcb_window_t left = XCB_NONE);
    bool hasPlace(xcb_window_t taker);
    bool hasPointer(xcb_window_t window) const;
    bool isAskedFor(xcb_window_t window);
    bool isOpenedByUs(xcb_window_t window);
    bool isOurDoing(xcb_window_t window);
    QPoint pointer() const;
    xcb_window_t windowBelowPointer();

    const bool m_isForUser; ///< the window that we are to open
    KeyGuardRules m_rules;
    const XKeyGuard::Returned &m_returned;
    const XKeyGuard::Now &m_now;
    const std::atomic<Time> &m_hisSince;
    const std::atomic_bool &m_hasEnded; ///< the work for which we watch
    std::atomic_bool &m_isWriting;
    const xcb_window_t m_own;
    xcb_window_t m_manager = XCB_NONE; ///< one of the window manager's
    XConnection m_x;
    WindowOrigin m_origin{m_x};
    std::optional<XStandstillLimit> m_limit;
    QTimer m_beat;
    QObject m_listening;
    quint8 m_input = 0; ///< the extension that tells of every press
    QSet<xcb_window_t> m_heardOf; ///< right below the screen
    QHash<xcb_window_t, Stranger> m_strangers;
    xcb_window_t m_place = XCB_NONE; ///< where he writes
    WindowId m_former = 0; ///< the window manager's name for it; none for an overlay
    xcb_atom_t m_managed = XCB_NONE; ///< what only windows have that the window manager knows
    xcb_window_t m_clicked = XCB_NONE; ///< where he may write; none if he has turned to a panel or switched since
    Time m_clickedAt{};
    QHash<quint8, int> m_modifiersOf; ///< each key
    int m_held = 0; ///< modifiers at the event that is heard: asked for later, they may have been let go
    bool m_isSwitching = false; ///< by Alt+Tab, whose end counts
    xcb_window_t m_taker = XCB_NONE; ///< the stranger that has the keys
    Time m_takenAt{};
    xcb_window_t m_leftOut = XCB_NONE; ///< a stranger into which our own strokes go now
    int m_returns = 0;
    bool m_hasOpened = false; ///< the window that we are to open for him
};

} // namespace

Watch::Watch(Windows::KeysStay stay, const XKeyGuard::Returned &returned, const XKeyGuard::Now &now,
             const std::atomic<Time> &hisSince, const std::atomic_bool &hasEnded, std::atomic_bool &isWriting,
             xcb_window_t own)
    : m_isForUser(stay == Windows::KeysStay::WhileWriting),
      m_rules(stay),
      m_returned(returned),
      m_now(now),
      m_hisSince(hisSince),
      m_hasEnded(hasEnded),
      m_isWriting(isWriting),
      m_own(own)
{
    if (!m_x.isOpen())
        return;
    m_limit.emplace(m_x.xcb(), longestStandstill);
    QObject::connect(&m_beat, &QTimer::timeout, &m_listening, [this] { m_limit->proveLife(); });
    m_beat.start(XStandstillLimit::beat);
    const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(m_x.xcb(), m_x.root(), XCB_CW_EVENT_MASK, &events);
    m_input = m_x.selectRawEvents(XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE
                                  | XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS)
                  .value_or(0);
    noteModifiers();
    m_manager = XProperty(m_x, m_x.root(), m_x.ewmh()->_NET_SUPPORTING_WM_CHECK).numbers().value(0);
    m_managed = m_x.atom("WM_STATE");
    const auto tree = m_x.reply(xcb_query_tree_reply, xcb_query_tree(m_x.xcb(), m_x.root()));
    if (tree)
        m_heardOf = {xcb_query_tree_children(tree.get()),
                     xcb_query_tree_children(tree.get()) + xcb_query_tree_children_length(tree.get())};
    notePlace();
    const QList<xcb_window_t> inUse = m_x.withParents(m_place);
    for (const xcb_window_t window : XProperty(m_x, m_x.root(), m_x.ewmh()->_NET_CLIENT_LIST).numbers()) {
        m_origin.noteShown(window, m_now() - WindowOrigin::settlingTime); // he knows them
        if (!inUse.contains(window))
            guard(window, false);
    }
    m_x.listen(&m_listening, [this](const xcb_generic_event_t &event) { handle(event); });
    xcb_flush(m_x.xcb());
}

void Watch::noteModifiers()
{
    const auto mapping = m_x.reply(xcb_get_modifier_mapping_reply, xcb_get_modifier_mapping(m_x.xcb()));
    const int keysOfEach = mapping ? mapping->keycodes_per_modifier : 0;
    for (int index = 0; index < 8 * keysOfEach; ++index)
        m_modifiersOf[xcb_get_modifier_mapping_keycodes(mapping.get())[index]] |= 1 << index / keysOfEach;
    const auto pointer = m_x.reply(xcb_query_pointer_reply, xcb_query_pointer(m_x.xcb(), m_x.root()));
    m_held = pointer ? pointer->mask : 0;
}

void Watch::handle(const xcb_generic_event_t &event)
{
    m_limit->proveLife(); // on a busy machine the next beat may have to wait for many of these
    switch (event.response_type & 0x7f) {
    case XCB_CREATE_NOTIFY: {
        const auto &made = reinterpret_cast<const xcb_create_notify_event_t &>(event);
        m_heardOf.insert(made.window);
        const bool isStranger = !made.override_redirect && !m_origin.isOfSameProgram(made.window, m_own)
            && !m_origin.isOfSameProgram(made.window, m_manager);
        if (isStranger && !followsOurs(made.window))
            guard(made.window, true);
        // It may have had the keys before it was watched.
        if (m_x.hasFocus(made.window))
            hearFocus(made.window);
        break;
    }
    case XCB_REPARENT_NOTIFY: // it is about to be seen, maybe below a pointer that moves
        if (const auto shown = m_strangers.find(reinterpret_cast<const xcb_reparent_notify_event_t &>(event).window);
            shown != m_strangers.end()) {
            shown->pointer = pointer();
            m_origin.noteShown(shown.key(), m_now());
        }
        break;
    case XCB_MAP_NOTIFY:
        if (const xcb_window_t shown = reinterpret_cast<const xcb_map_notify_event_t &>(event).window;
            m_strangers.value(shown).opensWithoutKeys) {
            // A program that takes them itself does so with the time of its last event, which then is too old.
            if (m_x.focus() == m_place)
                xcb_set_input_focus(m_x.xcb(), XCB_INPUT_FOCUS_PARENT, m_place, XCB_CURRENT_TIME);
            // Some window managers put a window that doesn't get the keys below the others.
            xcb_ewmh_request_restack_window(m_x.ewmh(), m_x.screen(), shown, XCB_NONE, XCB_STACK_MODE_ABOVE);
            xcb_flush(m_x.xcb());
        }
        break;
    case XCB_DESTROY_NOTIFY: {
        const xcb_window_t gone = reinterpret_cast<const xcb_destroy_notify_event_t &>(event).window;
        m_heardOf.remove(gone);
        m_strangers.remove(gone);
        break;
    }
    case XCB_PROPERTY_NOTIFY:
        if (const auto &told = reinterpret_cast<const xcb_property_notify_event_t &>(event);
            told.atom == m_x.ewmh()->_NET_ACTIVE_WINDOW)
            notePlace();
        else if (m_strangers.value(told.window).isNew
                 && (told.atom == m_origin.markName() || told.atom == m_x.ewmh()->_NET_WM_USER_TIME_WINDOW))
            openWithoutKeys(told.window);
        break;
    case XCB_CLIENT_MESSAGE: {
        const auto &request = reinterpret_cast<const xcb_client_message_event_t &>(event);
        if (const auto raised = m_strangers.find(request.window); raised != m_strangers.end())
            raised->raisesItself |= request.type == m_x.ewmh()->_NET_ACTIVE_WINDOW
                && request.data.data32[0] == XCB_EWMH_CLIENT_SOURCE_TYPE_NORMAL;
        break;
    }
    case XCB_FOCUS_IN:
    case XCB_FOCUS_OUT: {
        const auto &change = reinterpret_cast<const xcb_focus_in_event_t &>(event);
        const bool isGrab = change.mode == XCB_NOTIFY_MODE_GRAB || change.mode == XCB_NOTIFY_MODE_UNGRAB;
        if (isGrab || change.detail == XCB_NOTIFY_DETAIL_INFERIOR || change.detail >= XCB_NOTIFY_DETAIL_POINTER)
            break;
        if ((event.response_type & 0x7f) == XCB_FOCUS_IN)
            hearFocus(change.event);
        else if (m_taker == change.event)
            hearFocusGone();
        break;
    }
    case XCB_KEY_PRESS: hearStroke(reinterpret_cast<const xcb_key_press_event_t &>(event)); break;
    case XCB_GE_GENERIC: {
        const auto &press = reinterpret_cast<const xcb_input_raw_key_press_event_t &>(event);
        if (press.extension != m_input)
            break;
        if (press.event_type != XCB_INPUT_RAW_BUTTON_PRESS)
            hearKey(quint8(press.detail), press.event_type == XCB_INPUT_RAW_KEY_PRESS);
        else if (press.detail < firstOfWheel || press.detail > lastOfWheel || !windowBelowPointer())
            hearPress(0); // who only scrolls in a window doesn't turn to it
        break;
    }
    default: break;
    }
}

void Watch::catchUp()
{
    if (m_x.isOpen())
        m_x.catchUp();
}

void Watch::leaveOut(xcb_window_t window)
{
    if (!m_x.isOpen())
        return;
    const xcb_window_t former = std::exchange(m_leftOut, m_strangers.contains(window) ? window : XCB_NONE);
    if (m_strangers.contains(former))
        catchStrokes(former);
    if (m_leftOut && m_taker == m_leftOut && hasPlace(m_leftOut))
        giveBack(m_leftOut); // our strokes need no more than a moment of the focus, and he may write on at any time
    if (m_leftOut)
        xcb_ungrab_key(m_x.xcb(), XCB_GRAB_ANY, m_leftOut, XCB_MOD_MASK_ANY);
    m_x.catchUp();
}

void Watch::turnTo(xcb_window_t window)
{
    passTo(window);
    m_rules.hearPress(Press::Click, true, m_now());
}

void Watch::passTo(xcb_window_t window)
{
    if (!m_x.isOpen())
        return;
    m_clicked = window;
    m_clickedAt = m_now();
    leave(window);
}

void Watch::takeKeysBack()
{
    if (!m_x.isOpen())
        return;
    m_x.catchUp();
    if (m_taker && !m_strangers.value(m_taker).isNew && hasPlace(m_taker))
        giveBack(m_taker);
}

void Watch::hearKey(quint8 xKey, bool isDown)
{
    const int modifiers = m_modifiersOf.value(xKey);
    m_held = isDown ? m_held | modifiers : m_held & ~modifiers;
    if (isDown)
        hearPress(xKey);
    else if (std::exchange(m_isSwitching, m_isSwitching && !modifiers)) // he may have looked at the list for long
        m_rules.hearPress(Press::SwitchingShortcut, false, m_now());
}

Press Watch::pressOf(quint8 xKey) const
{
    const KeyCode key = KeyMap::keyCode(xKey);
    return m_held & XCB_MOD_MASK_CONTROL             ? Press::Shortcut
        : m_held & (XCB_MOD_MASK_1 | XCB_MOD_MASK_4) ? Press::SwitchingShortcut
        : Key::isReturn(key)                         ? Press::Return
                                                     : Press::Letter;
}

/// Wherever it goes. No key is a button.
void Watch::hearPress(quint8 xKey)
{
    if (m_leftOut)
        return;
    const bool wasInOurs = m_origin.isOfSameProgram(m_place, m_own); // Escape may have closed the island by now
    notePlace();
    Press press = xKey ? pressOf(xKey) : Press::Button;
    const bool isButton = press == Press::Button;
    const auto pointer =
        isButton ? m_x.reply(xcb_query_pointer_reply, xcb_query_pointer(m_x.xcb(), m_x.root())) : nullptr;
    bool isInOurs = m_origin.isOfSameProgram(pointer ? pointer->child : m_place, m_own);
    const bool isEscape = wasInOurs && xKey && KeyMap::keyCode(xKey) == Key::escape;
    const bool isWaiting = (isButton || isEscape) && m_isForUser && !m_hasOpened; // and only closes the island
    if (isEscape && isWaiting) {
        isInOurs = true;
        press = Press::Button;
    }
    if (isInOurs && press != Press::Letter && m_hasEnded && !isWaiting) {
        isInOurs = false;
        press = isButton ? Press::Click : press;
    }
    m_isSwitching = press == Press::SwitchingShortcut && !isInOurs;
    if (isButton || press == Press::SwitchingShortcut)
        m_clicked = isButton ? windowBelowPointer() : XCB_NONE;
    if (isButton && m_clicked) {
        press = Press::Click;
        m_clickedAt = m_now();
        leave(m_clicked); // also if it gets the keys only after another window has had them
    }
    m_isWriting = press == Press::Letter;
    if (!m_taker || (press != Press::Letter && press != Press::Return))
        m_rules.hearPress(press, isInOurs, m_now());
}

void Watch::hearFocus(xcb_window_t window)
{
    if (!m_strangers.contains(window) || window == m_leftOut)
        return;
    if (m_taker && m_taker != window)
        hearFocusGone();
    if (isAskedFor(window) && !m_isWriting)
        return turnTo(window);
    m_taker = window;
    m_takenAt = m_now();
    switch (verdict(window, Event::TakesKeys)) {
    case Verdict::Pass: return leave(window);
    case Verdict::GiveBack: m_strangers[window].isRefused = m_hasOpened = true; return giveBack(window);
    case Verdict::Hold: m_hasOpened |= isOurDoing(window); break;
    }
}

/// What he had seen with the keys when another window took them is where he was about to write.
void Watch::hearFocusGone()
{
    if (verdict(m_taker, Event::IsTypedInto) == Verdict::Pass && m_x.isInView(m_taker))
        leave(m_taker);
    m_taker = XCB_NONE;
}

/// It waits in the server, and goes to the window that then has the keys.
void Watch::hearStroke(const xcb_key_press_event_t &stroke)
{
    if (verdict(stroke.event, Event::IsTypedInto) == Verdict::GiveBack) {
        giveBack(stroke.event);
        m_rules.hearPress(pressOf(stroke.detail), false, m_now());
    } else {
        leave(stroke.event);
    }
    xcb_allow_events(m_x.xcb(), XCB_ALLOW_REPLAY_KEYBOARD, XCB_CURRENT_TIME);
    xcb_flush(m_x.xcb());
}

Verdict Watch::verdict(xcb_window_t window, Event event)
{
    const std::optional<Time> takenAt = m_taker ? std::optional(m_takenAt) : std::nullopt;
    const Stranger stranger = m_strangers.value(window);
    unsigned facts = m_rules.facts(stranger.since, takenAt, m_now());
    if (stranger.isNew && m_clicked && m_clicked != window)
        facts &= ~KeyGuardRules::TurnedTo; // it comes while he turns to another
    if (hasPointer(window))
        facts |= KeyGuardRules::TurnedTo;
    if (isOurDoing(window))
        facts |= KeyGuardRules::OurDoing;
    return KeyGuardRules::verdict(event, facts | (hasPlace(window) ? KeyGuardRules::HasPlace : 0));
}

void Watch::guard(xcb_window_t window, bool isNew)
{
    hear(window, isNew); // before anything that takes time
    m_limit->proveLife();
    m_strangers.insert(window, {.since = m_now(), .pointer = pointer(), .isNew = isNew});
    if (isNew)
        openWithoutKeys(window);
}

void Watch::hear(xcb_window_t window, bool isNew)
{
    const uint32_t events = XCB_EVENT_MASK_FOCUS_CHANGE
        | (isNew ? XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE : XCB_EVENT_MASK_NO_EVENT);
    xcb_change_window_attributes(m_x.xcb(), window, XCB_CW_EVENT_MASK, &events);
    catchStrokes(window);
}

bool Watch::keepsNewFromKeys() const
{
    const unsigned facts =
        m_rules.facts(m_now(), std::nullopt, m_now()) | KeyGuardRules::HasPlace | KeyGuardRules::OurDoing;
    return KeyGuardRules::verdict(Event::TakesKeys, facts) == Verdict::GiveBack;
}

/// Tk shows a window as soon as it has made it, so there is no time for questions. But it has made others before, which are
/// never seen.
bool Watch::followsOurs(xcb_window_t window)
{
    const auto former = std::ranges::find_if(m_strangers.keyValueBegin(), m_strangers.keyValueEnd(), [&](auto each) {
        return each.second.opensWithoutKeys && m_origin.isOfSameProgram(each.first, window);
    });
    if (former == m_strangers.keyValueEnd() || !keepsNewFromKeys() || m_origin.isOfSameProgram(m_place, window)
        || m_now() > (*former).second.since + WindowOrigin::settlingTime)
        return false;
    xcb_ewmh_set_wm_user_time(m_x.ewmh(), window, 0);
    xcb_flush(m_x.xcb());
    const Stranger likeIt = (*former).second;
    m_strangers.insert(window, likeIt);
    hear(window, true);
    return true;
}

/// Most window managers heed it if it is said before they see the window. To take the keys back would end the word that
/// an input method is composing.
void Watch::openWithoutKeys(xcb_window_t window)
{
    if (!keepsNewFromKeys() || !isOpenedByUs(window) || !hasPlace(window))
        return;
    m_strangers[window].opensWithoutKeys = m_hasOpened = true;
    // Toolkits may say it through another window.
    const QList<quint32> speaker = XProperty(m_x, window, m_x.ewmh()->_NET_WM_USER_TIME_WINDOW).numbers();
    for (const xcb_window_t each : {window, speaker.value(0, window)})
        xcb_ewmh_set_wm_user_time(m_x.ewmh(), each, 0);
    xcb_flush(m_x.xcb());
}

void Watch::catchStrokes(xcb_window_t window)
{
    for (unsigned chosen = 0; chosen < 1U << std::size(textModifiers); ++chosen) {
        int modifiers = 0;
        for (size_t each = 0; each < std::size(textModifiers); ++each)
            modifiers |= chosen & 1U << each ? textModifiers[each] : 0;
        xcb_grab_key(m_x.xcb(), false, window, uint16_t(modifiers), XCB_GRAB_ANY, XCB_GRAB_MODE_ASYNC,
                     XCB_GRAB_MODE_SYNC);
    }
    xcb_flush(m_x.xcb());
}

void Watch::leave(xcb_window_t window)
{
    xcb_ungrab_key(m_x.xcb(), XCB_GRAB_ANY, window, XCB_MOD_MASK_ANY);
    m_strangers.remove(window);
    m_taker = XCB_NONE;
    notePlace(window);
}

bool Watch::hasPlace(xcb_window_t taker)
{
    // A question of the program that he writes in is for him.
    const xcb_window_t openedFor = XProperty(m_x, taker, XCB_ATOM_WM_TRANSIENT_FOR).numbers().value(0);
    return m_x.isInView(m_place) && (!m_former || openedFor != m_former) && m_returns < mostReturns;
}

void Watch::giveBack(xcb_window_t taker)
{
    ++m_returns;
    xcb_set_input_focus(m_x.xcb(), XCB_INPUT_FOCUS_PARENT, m_place, XCB_CURRENT_TIME);
    xcb_flush(m_x.xcb());
    m_taker = XCB_NONE;
    m_returned(taker, m_former);
}

void Watch::notePlace(xcb_window_t left)
{
    const xcb_window_t focus = m_x.focus();
    if (focus <= XCB_INPUT_FOCUS_POINTER_ROOT || focus == m_x.root() || m_origin.isOfSameProgram(focus, m_manager))
        return; // nobody has the keys, as after a click on the empty desktop
    QList<xcb_window_t> family = m_x.withParents(focus);
    if (!left && m_clicked && m_now() < m_clickedAt + clickTime && !family.contains(m_clicked))
        return; // they are on their way to where he has clicked
    if (left && !family.contains(left))
        family = m_x.withParents(left); // the next window has the keys already, and is not watched yet
    // One that opened a moment ago is no place of his before we have heard of it.
    if (std::ranges::none_of(family, [this](xcb_window_t window) { return m_heardOf.contains(window); })
        || std::ranges::any_of(family, [this](xcb_window_t window) { return m_strangers.contains(window); }))
        return;
    m_place = family.constFirst();
    // The property that names the active window may be late.
    const auto managed = std::ranges::find_if(
        family, [this](xcb_window_t window) { return !XProperty(m_x, window, m_managed).numbers().isEmpty(); });
    m_former = managed == family.end() ? 0 : *managed;
}

QPoint Watch::pointer() const
{
    const auto found = m_x.reply(xcb_query_pointer_reply, xcb_query_pointer(m_x.xcb(), m_x.root()));
    return found ? QPoint(found->root_x, found->root_y) : QPoint();
}

/// None on a panel, a menu or the empty desktop.
xcb_window_t Watch::windowBelowPointer()
{
    const xcb_ewmh_connection_t &names = *m_x.ewmh();
    for (xcb_window_t window = m_x.root(); window;) {
        const auto pointer = m_x.reply(xcb_query_pointer_reply, xcb_query_pointer(m_x.xcb(), window));
        window = pointer ? pointer->child : XCB_NONE;
        if (!window || XProperty(m_x, window, m_managed).numbers().isEmpty())
            continue;
        const QList<quint32> types = XProperty(m_x, window, names._NET_WM_WINDOW_TYPE).numbers();
        const QList<quint32> hints = XProperty(m_x, window, XCB_ATOM_WM_HINTS).numbers();
        const bool takesNoText = types.contains(names._NET_WM_WINDOW_TYPE_DOCK)
            || types.contains(names._NET_WM_WINDOW_TYPE_DESKTOP)
            || (hints.value(0) & inputHint && !hints.value(1)); // such as a keyboard on the screen
        return takesNoText ? XCB_NONE : window;
    }
    return XCB_NONE;
}

/// Where the focus follows it, that is how he turns to a window.
bool Watch::hasPointer(xcb_window_t window) const
{
    const auto pointer = m_x.reply(xcb_query_pointer_reply, xcb_query_pointer(m_x.xcb(), m_x.root()));
    return pointer && QPoint(pointer->root_x, pointer->root_y) != m_strangers.value(window).pointer
        && m_x.withParents(window).contains(pointer->child);
}

/// A link or a button of ours opens that window.
bool Watch::isAskedFor(xcb_window_t window)
{
    return OpeningMark::madeAt(m_origin.mark(window)) > m_hisSince.load();
}

bool Watch::isOpenedByUs(xcb_window_t window)
{
    return m_origin.isOpenedByUs(window, xcb_window_t(m_former), m_now()) && !isAskedFor(window);
}

/// Not every program passes on our mark, so what comes while he waits for nothing counts as ours.
bool Watch::isOurDoing(xcb_window_t window)
{
    if (isAskedFor(window))
        return false;
    const Stranger stranger = m_strangers.value(window);
    const bool mayBeHis = stranger.isNew || (stranger.raisesItself && m_hasOpened);
    return !mayBeHis || stranger.isRefused || isOpenedByUs(window)
        || !(m_rules.isWaiting(m_hasOpened || m_origin.isOfSameProgram(window, m_place))
             || m_origin.isOfOthers(window));
}

WindowId XKeyGuard::ownWindow()
{
    const QWindowList windows = QGuiApplication::topLevelWindows();
    const auto shown = std::ranges::find_if(windows, [](const QWindow *window) { return window->handle(); });
    return shown == windows.end() ? 0 : WindowId((*shown)->winId());
}

XKeyGuard::Time XKeyGuard::sinceStart()
{
    return std::chrono::duration_cast<Time>(std::chrono::steady_clock::now().time_since_epoch());
}

XKeyGuard::XKeyGuard(Windows::KeysStay stay, Returned returned, Now now, WindowId own) : m_stay(stay)
{
    std::latch isWatching(1);
    m_thread.reset(QThread::create([this, &isWatching, stay, returned, now, own] {
        Watch watch(stay, returned, now, m_hisSince, m_hasEnded, m_isWriting, own);
        QObject inThread;
        const auto inTurn = [&watch](void (Watch::*does)(xcb_window_t)) {
            return [&watch, does](WindowId window) {
                watch.catchUp();
                (watch.*does)(window);
            };
        };
        m_leaveOut = inTurn(&Watch::leaveOut);
        m_turnTo = inTurn(&Watch::turnTo);
        m_passTo = inTurn(&Watch::passTo);
        m_inThread = &inThread;
        isWatching.count_down();
        QEventLoop().exec();
        // Xfce's window manager gives them to another window when one goes from the screen, as after an order.
        if (stay == Windows::KeysStay::UntilWriting)
            watch.takeKeysBack();
    }));
    m_thread->start();
    isWatching.wait();
}

void XKeyGuard::endWork()
{
    turnToNext();
    m_hasEnded = true;
}

void XKeyGuard::turnTo(WindowId window)
{
    QMetaObject::invokeMethod(m_inThread, [=, this] { m_turnTo(window); }, Qt::BlockingQueuedConnection);
}

void XKeyGuard::passTo(WindowId window)
{
    QMetaObject::invokeMethod(m_inThread, [=, this] { m_passTo(window); }, Qt::BlockingQueuedConnection);
}

void XKeyGuard::turnToNext()
{
    if (m_hisSince.load() == Time::max())
        m_hisSince = OpeningMark::now();
}

void XKeyGuard::leaveOut(WindowId window)
{
    QMetaObject::invokeMethod(m_inThread, [=, this] { m_leaveOut(window); }, Qt::BlockingQueuedConnection);
}

XKeyGuard::~XKeyGuard()
{
    m_thread->quit();
    m_thread->wait();
}
