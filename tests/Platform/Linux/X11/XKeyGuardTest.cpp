#include "Platform/Linux/X11/XKeyGuard.h"

#include "Platform/Linux/X11/XProperty.h"

#include "DesktopTest.h"

#include <QProcess>
#include <QThread>

#include <xcb/xtest.h>

#include <atomic>
#include <latch>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr quint8 letterA = 38, letterB = 56, letterC = 54, alt = 64, tab = 23;

/// `x` is the other programs, whose windows end with it.
struct XKeyGuardTest : DesktopTest
{
    void SetUp() override
    {
        DesktopTest::SetUp();
        if (IsSkipped())
            return;
        x.listen(&listening, [this](const xcb_generic_event_t &event) {
            const auto &press = reinterpret_cast<const xcb_key_press_event_t &>(event);
            if (event.response_type == XCB_KEY_PRESS)
                typed[press.event] << press.detail;
        });
        editor = show();
        ASSERT_TRUE(waitUntil([this] { return focus() == editor; }));
    }

    QList<quint32> windows() { return XProperty(x, x.root(), x.ewmh()->_NET_CLIENT_LIST).numbers(); }

    xcb_window_t focus() const
    {
        const auto found = x.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x.xcb()));
        return found ? found->focus : xcb_window_t(XCB_NONE);
    }

    xcb_window_t show()
    {
        const xcb_window_t id = xcb_generate_id(x.xcb());
        const uint32_t events = XCB_EVENT_MASK_KEY_PRESS;
        xcb_create_window(x.xcb(), XCB_COPY_FROM_PARENT, id, x.root(), 0, 0, 400, 300, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
        xcb_map_window(x.xcb(), id);
        xcb_flush(x.xcb());
        return id;
    }

    void activate(xcb_window_t window)
    {
        xcb_ewmh_request_change_active_window(x.ewmh(), x.screen(), window, XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER,
                                              XCB_CURRENT_TIME, XCB_NONE);
        xcb_flush(x.xcb());
    }

    void turnTo(xcb_window_t window)
    {
        activate(window);
        ASSERT_TRUE(waitUntil([&] { return focus() == window; }));
    }

    void send(quint8 stroke, quint8 xKey)
    {
        xcb_test_fake_input(x.xcb(), stroke, xKey, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        x.catchUp();
    }

    void press(quint8 xKey)
    {
        send(XCB_KEY_PRESS, xKey);
        send(XCB_KEY_RELEASE, xKey);
    }

    XConnection x;
    QObject listening;
    QHash<xcb_window_t, QList<quint8>> typed;
    xcb_window_t editor = XCB_NONE;
};

} // namespace

TEST_F(XKeyGuardTest, whoWritesLosesNoLetterToAWindowThatComesToTheFront)
{
    const xcb_window_t browser = show();
    ASSERT_TRUE(waitUntil([&] { return focus() == browser; }));
    turnTo(editor);

    std::atomic<WindowId> taker = 0, former = 0;
    const XKeyGuard guard(Windows::KeysStay::WhileWriting, [&](WindowId by, WindowId from) {
        former = from;
        taker = by;
    });
    QList<quint8> sentence;
    const auto write = [&](quint8 letter) {
        press(letter);
        sentence << letter;
    };
    write(letterA);
    for (const bool isNew : {true, false}) {
        const xcb_window_t other = isNew ? show() : browser;
        if (!isNew)
            activate(browser);
        EXPECT_TRUE(waitUntil([&] {
            write(letterB);
            return taker == other;
        }));
        write(letterC);
        EXPECT_TRUE(waitUntil([&] { return typed[editor] == sentence; }));
        EXPECT_TRUE(typed[other].isEmpty());
        EXPECT_EQ(former, editor);
    }
}

TEST_F(XKeyGuardTest, aWindowThatTheUserWaitedForOrTurnsToIsHis)
{
    for (const bool hasWaited : {true, false}) {
        const xcb_window_t before = focus();
        const XKeyGuard guard(Windows::KeysStay::WhileWriting, [](WindowId, WindowId) {});
        if (!hasWaited)
            press(letterA);
        const xcb_window_t terminal = show();
        if (hasWaited) {
            ASSERT_TRUE(waitUntil([&] { return focus() == terminal; }));
            QThread::msleep(500); // to see it
        } else {
            EXPECT_TRUE(waitUntil([&] { return windows().contains(terminal) && focus() == before; }));
            send(XCB_KEY_PRESS, alt);
            press(tab);
            QThread::msleep(200);
            send(XCB_KEY_RELEASE, alt);
            EXPECT_TRUE(waitUntil([&] { return focus() == terminal; }));
        }
        press(letterB);
        EXPECT_TRUE(waitUntil([&] { return typed[terminal] == QList{letterB}; })) << hasWaited;
    }
}

TEST_F(XKeyGuardTest, whatHeStartsWhereHeWritesIsHis)
{
    const XKeyGuard guard(Windows::KeysStay::Always, [](WindowId, WindowId) {});
    press(letterA);
    QProcess started;
    started.start(u"xterm"_s, {u"-e"_s, u"cat"_s});
    const auto hasKeys = [&] { return x.connectedProcess(focus()) == started.processId(); };
    EXPECT_TRUE(waitUntil(hasKeys));
    press(letterB);
    QThread::msleep(200);
    EXPECT_TRUE(hasKeys());
    started.kill();
    started.waitForFinished();
}

TEST_F(XKeyGuardTest, aProgramThatStandsStillHoldsNobodysKeyboard)
{
    const xcb_window_t browser = show();
    ASSERT_TRUE(waitUntil([&] { return focus() == browser; }));
    turnTo(editor);

    std::atomic<bool> isStanding = false;
    std::latch goesOn(1);
    const XKeyGuard guard(Windows::KeysStay::Always, [&](WindowId, WindowId) {
        isStanding = true;
        goesOn.wait();
    });
    activate(browser);
    EXPECT_TRUE(waitUntil([&] { return isStanding.load(); }));
    xcb_set_input_focus(x.xcb(), XCB_INPUT_FOCUS_PARENT, browser, XCB_CURRENT_TIME);
    EXPECT_TRUE(waitUntil([&] {
        press(letterB);
        return !typed[browser].isEmpty();
    }));
    goesOn.count_down();
}
