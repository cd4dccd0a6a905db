#include "Platform/Linux/X11/XKeyStrokes.h"

#include "ManualClock.h"
#include "Support.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr quint8 escape = 9, letterK = 45, leftShift = 50, capsLock = 66, scrollLock = 78, print = 107, rightAlt = 108, rightSuper = 134, menu = 135;

struct XKeyStrokesTest : testing::Test
{
    XKeyStrokesTest()
    {
        QObject::connect(&keys, &Keys::keyEvent, [this](KeyEvent &event) {
            const QStringList kinds{event.isRepeat ? u"repeat"_s : u"down"_s, u"up"_s, u"flags"_s};
            events << u"%1 %2 %3"_s.arg(kinds[int(event.kind)]).arg(event.keyCode).arg(event.flags, 0, 16);
        });
    }
    QString heard() { return std::exchange(events, {}).join(u", "); }

    ManualClock clock;
    XKeyStrokes keys{clock};
    QStringList events;
};

} // namespace

TEST_F(XKeyStrokesTest, flagsAreThoseAfterTheEvent)
{
    keys.press(rightAlt, 10);
    keys.press(leftShift, 20);
    keys.press(letterK, 30);
    keys.release(letterK, 40);
    keys.release(rightAlt, 41);
    EXPECT_EQ(heard(), u"flags 61 80040, flags 56 a0042, down 40 a0042, up 40 a0042, flags 61 20002"_s);
    EXPECT_TRUE(keys.isDown(Key::leftShift));
    EXPECT_FALSE(keys.isDown(Key::rightOption));

    keys.release(leftShift, 50);
    keys.release(leftShift, 60);
    keys.press(capsLock, 70);
    keys.press(print, 80);
    EXPECT_EQ(heard(), u"flags 56 0, flags 57 0, down 363 0"_s);
}

TEST_F(XKeyStrokesTest, twoKeysThatStandForOneAreDownUntilBothAreUp)
{
    keys.press(menu, 10);
    keys.press(rightSuper, 20);
    keys.release(menu, 30);
    clock.advance(5ms);
    EXPECT_TRUE(keys.isDown(Key::rightCommand));
    keys.release(rightSuper, 40);
    EXPECT_EQ(keys.modifiers(), 0u);
}

TEST_F(XKeyStrokesTest, aNestedServersRepeatsDoNotEndAHold)
{
    const struct { quint8 key; QString heard; } cases[] = {
        {letterK, u"down 40 0, repeat 40 0, up 40 0, down 40 0, up 40 0"_s},
        {scrollLock, u"flags 63 800000, flags 63 0, flags 63 800000, flags 63 0"_s},
    };
    for (const auto &[key, expected] : cases) {
        keys.press(key, 0);
        keys.release(key, 500);
        keys.press(key, 505);
        clock.advance(40ms);
        keys.release(key, 540);
        keys.press(key, 546);
        keys.release(key, 600);
        clock.advance(5ms);
        EXPECT_EQ(heard(), expected);
    }
}

TEST_F(XKeyStrokesTest, aPressStaysSwallowedUntilTheNextOne)
{
    const auto swallowing = QObject::connect(&keys, &Keys::keyEvent, [](KeyEvent &event) { event.isSwallowed = event.isEscape(); });
    keys.press(escape, 10);
    keys.press(letterK, 20);
    keys.release(escape, 30);
    EXPECT_TRUE(keys.isSwallowed(escape));
    EXPECT_FALSE(keys.isSwallowed(letterK));

    QObject::disconnect(swallowing);
    keys.press(escape, 90);
    EXPECT_FALSE(keys.isSwallowed(escape));
}
