#include "Platform/Linux/X11/XKeys.h"

#include "Dictation/HotkeyService.h"

#include "DesktopTest.h"
#include "ManualClock.h"
#include "TestVariable.h"

#include <QAbstractEventDispatcher>
#include <QProcess>
#include <QScopeGuard>

#include <xcb/xtest.h>

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr quint8 escape = 9, letterK = 45, leftShift = 50, rightSuper = 134;

struct XKeysTest : DesktopTest
{
    /// As another program would. Returns when the server has it.
    void send(quint8 stroke, quint8 detail)
    {
        xcb_test_fake_input(other.xcb(), stroke, detail, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        other.catchUp();
    }

    /// As a program that has the keys.
    void hearPresses()
    {
        other.listen(&program, [this](const xcb_generic_event_t &event) {
            if (event.response_type == XCB_KEY_PRESS)
                pressed << reinterpret_cast<const xcb_key_press_event_t &>(event).detail;
        });
        xcb_grab_keyboard(other.xcb(), false, other.root(), XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    }

    /// Whether Qt would hand that press to a window of ours.
    bool reachesOurWindow(quint8 xKey)
    {
        send(XCB_KEY_PRESS, xKey);
        send(XCB_KEY_RELEASE, xKey);
        xcb_key_press_event_t press{.response_type = XCB_KEY_PRESS, .detail = xKey};
        return !QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", &press, nullptr);
    }

    void assign(quint8 xKey, xcb_keysym_t plain, xcb_keysym_t shifted = XCB_NO_SYMBOL)
    {
        const xcb_keysym_t symbols[] = {plain, shifted};
        xcb_change_keyboard_mapping(other.xcb(), 1, xKey, 2, symbols);
        other.catchUp();
    }

    XConnection other;
    ManualClock clock;
    QObject program;
    QList<int> pressed;
};

} // namespace

TEST_F(XKeysTest, hearsEachKeyAndClickOnceWhileAnotherProgramGrabsTheKeyboard)
{
    send(XCB_KEY_PRESS, leftShift);
    XKeys keys(std::make_shared<XConnection>(), clock);
    EXPECT_TRUE(keys.isDown(Key::leftShift)) << "held before we started";

    QList<std::pair<KeyCode, ModifierFlags>> heard;
    int clicks = 0;
    QObject::connect(&keys, &Keys::keyEvent,
                     [&](const KeyEvent &event) { heard.emplace_back(event.keyCode, event.flags & Modifier::all); });
    QObject::connect(&keys, &Keys::leftButtonPressed, [&] { ++clicks; });
    xcb_grab_keyboard(other.xcb(), false, other.root(), XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);

    constexpr quint8 wheel = 4;
    for (const quint8 button : {wheel, quint8(XCB_BUTTON_INDEX_1)}) {
        send(XCB_BUTTON_PRESS, button);
        send(XCB_BUTTON_RELEASE, button);
    }
    send(XCB_KEY_PRESS, rightSuper);
    send(XCB_KEY_RELEASE, leftShift);
    send(XCB_KEY_RELEASE, rightSuper);

    ASSERT_TRUE(waitUntil([&] { return keys.modifiers() == 0; }));
    const decltype(heard) expected{{Key::rightCommand, Modifier::shift | Modifier::command},
                                   {Key::leftShift, Modifier::command},
                                   {Key::rightCommand, 0}};
    EXPECT_EQ(heard, expected);
    EXPECT_EQ(clicks, 1);
}

TEST_F(XKeysTest, keepsDragsFromOtherProgramsOnlyWhileAsked)
{
    XKeys keys(std::make_shared<XConnection>(), clock);
    int heard = 0;
    QObject::connect(&keys, &Keys::buttonChanged, [&] { ++heard; });
    // Another program whose window lies everywhere.
    const xcb_window_t window = xcb_generate_id(other.xcb());
    const uint32_t values[]{true, XCB_EVENT_MASK_BUTTON_PRESS};
    xcb_create_window(other.xcb(), XCB_COPY_FROM_PARENT, window, other.root(), 0, 0, 9999, 9999, 0,
                      XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
    xcb_map_window(other.xcb(), window);
    int reached = 0;
    QObject context;
    other.listen(&context, [&](const xcb_generic_event_t &event) { reached += (event.response_type & 0x7f) == XCB_BUTTON_PRESS; });

    send(XCB_KEY_PRESS, rightSuper);
    for (const bool keeps : {true, false}) {
        keys.keepDragsFromWindows(keeps);
        ASSERT_TRUE(keys.movePointer({9, 9})); // the server has answered, so it knows
        send(XCB_BUTTON_PRESS, XCB_BUTTON_INDEX_1);
        send(XCB_BUTTON_RELEASE, XCB_BUTTON_INDEX_1);
        EXPECT_EQ(reached, keeps ? 0 : 1);
    }
    send(XCB_KEY_RELEASE, rightSuper);
    EXPECT_TRUE(waitUntil([&] { return heard == 4; }));
}

TEST_F(XKeysTest, keepsKeysFromTheProgramInFrontOnlyWhileAsked)
{
    constexpr KeyCode play = 256 + 172;
    XKeys keys(std::make_shared<XConnection>(), clock);
    int heard = 0, reached = 0;
    QObject::connect(&keys, &Keys::keyEvent, [&](const KeyEvent &event) { heard += event.kind == KeyEvent::Kind::KeyDown; });
    const xcb_window_t window = xcb_generate_id(other.xcb());
    const uint32_t values[]{true, XCB_EVENT_MASK_KEY_PRESS};
    xcb_create_window(other.xcb(), XCB_COPY_FROM_PARENT, window, other.root(), 0, 0, 9, 9, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
    xcb_map_window(other.xcb(), window);
    xcb_set_input_focus(other.xcb(), XCB_INPUT_FOCUS_NONE, window, XCB_CURRENT_TIME);
    QObject program;
    other.listen(&program, [&](const xcb_generic_event_t &event) { reached += (event.response_type & 0x7f) == XCB_KEY_PRESS; });
    const auto reaches = [&](quint8 xKey) {
        reached = 0;
        send(XCB_KEY_PRESS, xKey);
        send(XCB_KEY_RELEASE, xKey);
        return reached == 1;
    };

    send(XCB_KEY_PRESS, rightSuper); // the hotkey that is held for a dictation
    keys.keep(&program, {Key::escape});
    keys.reserve(&program + 1, KeyCombination{play});
    EXPECT_FALSE(reaches(escape));
    send(XCB_KEY_RELEASE, rightSuper);
    EXPECT_FALSE(reaches(escape) || reaches(172));
    EXPECT_TRUE(reaches(letterK));
    reached = 0;
    EXPECT_TRUE(keys.postChord({Key::escape})) << "meant for that program";
    other.catchUp();
    EXPECT_EQ(reached, 1);
    EXPECT_FALSE(reaches(escape));

    keys.keep(&program, {});
    keys.reserve(&program + 1, {});
    EXPECT_TRUE(reaches(escape) && reaches(172));
    EXPECT_TRUE(waitUntil([&] { return heard == 7; })) << heard;
}

TEST_F(XKeysTest, whatTheUserTypesWhileOurToolsWorkGetsToWhereHeWrites)
{
    XKeys keys(std::make_shared<XConnection>(), clock);
    QList<std::pair<xcb_window_t, int>> got;
    const auto open = [this] {
        const xcb_window_t window = xcb_generate_id(other.xcb());
        const uint32_t values[]{true, XCB_EVENT_MASK_KEY_PRESS};
        xcb_create_window(other.xcb(), XCB_COPY_FROM_PARENT, window, other.root(), 0, 0, 9, 9, 0,
                          XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                          XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
        xcb_map_window(other.xcb(), window);
        return window;
    };
    const xcb_window_t his = open(), form = open();
    other.listen(&program, [&](const xcb_generic_event_t &event) {
        if (const auto &press = reinterpret_cast<const xcb_key_press_event_t &>(event); event.response_type == XCB_KEY_PRESS)
            got.emplace_back(press.event, press.detail);
    });
    const auto focus = [this](xcb_window_t window) { // the window manager may still be busy with those of the last test
        int calm = 0;
        waitUntil([&] {
            const auto now = other.reply(xcb_get_input_focus_reply, xcb_get_input_focus(other.xcb()));
            calm = now && now->focus == window ? calm + 1 : 0;
            if (!calm)
                xcb_set_input_focus(other.xcb(), XCB_INPUT_FOCUS_NONE, window, XCB_CURRENT_TIME);
            other.catchUp();
            return calm > 20;
        });
    };
    const auto type = [this](quint8 xKey) {
        send(XCB_KEY_PRESS, xKey);
        send(XCB_KEY_RELEASE, xKey);
    };
    const auto hasGot = [&](const QList<std::pair<xcb_window_t, int>> &wanted) {
        const bool isSo = waitUntil([&] { return got.size() >= wanted.size(); }) && got == wanted;
        got.clear();
        return isSo;
    };

    focus(his);
    keys.leadBackFrom({form}, his);
    focus(form);
    EXPECT_TRUE(keys.postChord({Key::escape}));
    EXPECT_TRUE(hasGot({{form, escape}})) << "ours is meant for the form";
    type(letterK);
    EXPECT_TRUE(hasGot({{his, letterK}}));
    keys.leadBackFrom({}, 0);
    focus(form);
    type(letterK);
    EXPECT_TRUE(hasGot({{form, letterK}}));

    keys.hold(form, false); // he writes in there, too
    constexpr quint8 leftAlt = 64;
    type(leftAlt);
    EXPECT_TRUE(hasGot({{form, leftAlt}})) << "With Tab it turns to another window";
    type(letterK);
    EXPECT_TRUE(keys.postChord({Key::escape}));
    EXPECT_TRUE(hasGot({{form, escape}}));
    keys.catchUp();
    clock.advance(5ms); // only then does K count as let go
    while (keys.passOn(form)) { }
    type(escape);
    EXPECT_TRUE(hasGot({{form, letterK}, {form, escape}}));
}

TEST_F(XKeysTest, aHeldAltIsNoTapForOtherProgramsAndStaysHeld)
{
    constexpr quint8 rightAlt = 108;
    XKeys keys(std::make_shared<XConnection>(), clock);
    HotkeyService hotkey(keys, clock);
    hotkey.registerBinding({.mode = HotkeyBinding::Mode::SingleModifier, .primaryKeyCode = Key::rightOption});
    QList<bool> toggles;
    hotkey.onToggle = [&](bool isDown) { toggles << isDown; };

    hearPresses();

    keys.keepMenusClosed(); // nothing is held yet
    send(XCB_KEY_PRESS, rightAlt);
    EXPECT_TRUE(waitUntil([&] { return pressed.size() == 2; }));
    EXPECT_EQ(pressed.value(0), rightAlt);
    EXPECT_EQ(toggles, QList{true});
    send(XCB_KEY_RELEASE, rightAlt);
    EXPECT_TRUE(waitUntil([&] { return toggles.size() == 2; }));
}

TEST_F(XKeysTest, aComposeKeyHeldForSomethingElseComposesNothing)
{
    constexpr quint8 menu = 135;
    assign(menu, 0xff20);
    const auto restored = qScopeGuard([&] { assign(menu, 0xff67); });
    XKeys keys(std::make_shared<XConnection>(), clock);
    QObject program;
    int pressed = 0;
    other.listen(&program,
                 [&](const xcb_generic_event_t &event) { pressed += int(event.response_type == XCB_KEY_PRESS); });
    xcb_grab_keyboard(other.xcb(), false, other.root(), XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);

    const auto pressesHeard = [&](std::chrono::milliseconds held) {
        pressed = 0;
        send(XCB_KEY_PRESS, menu);
        keys.catchUp();
        keys.keepMenusClosed();
        std::this_thread::sleep_for(held);
        send(XCB_KEY_RELEASE, menu);
        keys.catchUp();
        other.catchUp();
        return pressed;
    };
    EXPECT_TRUE(waitUntil([&] { return pressesHeard(0ms) == 1; })) << "the user composes a letter";
    EXPECT_EQ(pressesHeard(350ms), 2) << "the next letter would be swallowed";
}

TEST_F(XKeysTest, lettersAreThoseOfTheLayout)
{
    XKeys keys(std::make_shared<XConnection>(), clock);
    QList<KeyCode> heard;
    QObject::connect(&keys, &Keys::keyEvent, [&](const KeyEvent &event) {
        if (event.kind == KeyEvent::Kind::KeyDown)
            heard << event.keyCode;
    });
    constexpr quint8 placeOfM = 58, placeOfSemicolon = 47;
    assign(placeOfM, ','); // as in France
    assign(placeOfSemicolon, 'm');
    const auto restored = qScopeGuard([&] {
        assign(placeOfM, 'm', 'M');
        assign(placeOfSemicolon, ';', ':');
    });
    keys.catchUp();
    for (const quint8 xKey : {placeOfSemicolon, placeOfM, letterK}) {
        send(XCB_KEY_PRESS, xKey);
        send(XCB_KEY_RELEASE, xKey);
    }
    keys.catchUp();
    constexpr KeyCode m = 46, semicolon = 41, k = 40;
    EXPECT_EQ(heard, (QList<KeyCode>{m, semicolon, k}));
}

TEST_F(XKeysTest, signsAreTypedWithTheirOwnKeyOfTheLayoutInUse)
{
    const auto setLayouts = [](const QString &layouts) { return QProcess::execute(u"setxkbmap"_s, {layouts}) == 0; };
    const auto turnTo = [](int layout) {
        const QString lockGroup = u"from ctypes import *\nx = CDLL('libX11.so.6')\nx.XOpenDisplay.restype = c_void_p\n"
                                  "d = c_void_p(x.XOpenDisplay(None))\nx.XkbLockGroup(d, 0x100, %1)\nx.XSync(d, 0)"_s;
        ASSERT_EQ(QProcess::execute(u"python3"_s, {u"-c"_s, lockGroup.arg(layout)}), 0);
    };
    ASSERT_TRUE(setLayouts(u"de,ru"_s));
    const auto restored = qScopeGuard([&] {
        turnTo(0);
        setLayouts(u"us"_s);
    });
    XKeys keys(std::make_shared<XConnection>(), clock);
    QObject program;
    std::pair<int, int> stroke; // key and modifiers
    other.listen(&program, [&](const xcb_generic_event_t &event) {
        const auto &press = reinterpret_cast<const xcb_key_press_event_t &>(event);
        if (event.response_type == XCB_KEY_PRESS)
            stroke = {press.detail, press.state & 0xff};
    });
    xcb_grab_keyboard(other.xcb(), false, other.root(), XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    other.catchUp();
    constexpr quint8 capsLock = 66;
    const auto expectStroke = [&](char32_t sign, int xKey, int modifiers) {
        EXPECT_TRUE(keys.postCharacter(sign, {}));
        other.catchUp();
        EXPECT_EQ(stroke, std::pair(xKey, modifiers));
    };
    expectStroke(U'a', 38, 0);
    expectStroke(U'Z', 29, XCB_MOD_MASK_SHIFT);
    expectStroke(U'(', 17, XCB_MOD_MASK_SHIFT); // not the keypad's, which virtual machines lack
    expectStroke(U'@', 24, XCB_MOD_MASK_5);
    expectStroke(U'€', 26, XCB_MOD_MASK_5);
    send(XCB_KEY_PRESS, capsLock);
    send(XCB_KEY_RELEASE, capsLock);
    expectStroke(U'A', 38, XCB_MOD_MASK_LOCK);
    expectStroke(U'ß', 20, XCB_MOD_MASK_LOCK); // another machine drops it if its own lock differs from ours
    send(XCB_KEY_PRESS, capsLock);
    send(XCB_KEY_RELEASE, capsLock);
    EXPECT_TRUE(keys.postCharacter(U'ш', {}));
    turnTo(1);
    constexpr int secondLayout = XCB_MOD_MASK_5; // for programs that know of none
    expectStroke(U'щ', 32, secondLayout);
    expectStroke(U' ', 65, secondLayout);
}

TEST_F(XKeysTest, listenersDecideBeforeOurWindowGetsAPress)
{
    XKeys keys(std::make_shared<XConnection>(), clock);
    QObject::connect(&keys, &Keys::keyEvent, [](KeyEvent &event) { event.isSwallowed = event.isEscape(); });
    EXPECT_FALSE(reachesOurWindow(escape));
    EXPECT_TRUE(reachesOurWindow(letterK));
}

TEST(XKeys, withoutADisplayNoKeyIsDown)
{
    const TestVariable display("DISPLAY");
    ManualClock clock;
    EXPECT_EQ(XKeys(std::make_shared<XConnection>(), clock).modifiers(), 0U);
}
