#include "App/Hotkeys/HudTalkHotkeyMonitor.h"

#include "Settings/HotkeySettings.h"

#include "FakeKeys.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum TalkHotkeyMachine::Mode;

namespace {

const HotkeyBinding recordedChord{HotkeyBinding::Mode::DualChord, Key::function, Key::leftControl, Modifier::control, true};

struct TalkHotkeyMonitorTest : testing::Test
{
    void start(TalkHotkeyMonitor &monitor, TalkHotkeyMachine::Mode mode)
    {
        const auto note = [this](QString call) { return [this, call] { calls << call; }; };
        monitor.onTap = note(u"tap"_s);
        monitor.onToggleTalk = note(u"toggle"_s);
        monitor.onPushToTalkStart = note(u"start"_s);
        monitor.onPushToTalkEnd = note(u"end"_s);
        monitor.onPushToTalkDiscard = note(u"discard"_s);
        monitor.onHardCancel = note(u"cancel"_s);
        monitor.machine.mode = mode;
        monitor.start();
    }
    void hold(const QList<KeyCode> &codes, Clock::Duration time)
    {
        for (const KeyCode code : codes)
            keys.press(code);
        platform.time().advance(time);
    }
    /// Lets go in the order of pressing.
    QString stroke(const QList<KeyCode> &codes, Clock::Duration time = 1s)
    {
        hold(codes, time);
        for (const KeyCode code : codes)
            keys.release(code);
        return called();
    }
    QString called() { return std::exchange(calls, {}).join(u' '); }

    TestPlatform platform;
    FakeKeys &keys = FakeKeys::installIn(platform);
    TalkHotkeyMonitor talk{keys, platform.time()};
    HudTalkHotkeyMonitor hud{keys, platform.time()};
    QStringList calls;
};

} // namespace

TEST_F(TalkHotkeyMonitorTest, onlyAPressThatOutlastsItsOwnDebounceCounts)
{
    const QList talkKey{Key::rightCommand}, chord{Key::function, Key::leftControl};
    const struct { TalkHotkeyMonitor &monitor; QList<KeyCode> codes; TalkHotkeyMachine::Mode mode; Clock::Duration debounce; QString calls; } cases[] = {
        {talk, talkKey, Hold, 160ms, u"start end"_s},
        {talk, talkKey, Toggle, 180ms, u"toggle"_s},
        {hud, chord, Hold, 140ms, u"start end"_s},
        {hud, chord, Toggle, 160ms, u"toggle"_s},
    };
    for (const auto &[monitor, codes, mode, debounce, expected] : cases) {
        start(monitor, mode);
        EXPECT_EQ(stroke(codes, debounce - 1ms), u"tap"_s);
        EXPECT_EQ(stroke(codes, debounce - 1ms), u"tap"_s) << "the first tap's timer";
        EXPECT_EQ(stroke(codes, debounce), expected);
    }
}

TEST_F(TalkHotkeyMonitorTest, aProgramThatWasBusyTellsHoldsFromTapsByTheTimeOfTheKeys)
{
    const QList talkKey{Key::rightCommand}, chord{Key::function, Key::leftControl};
    const struct { TalkHotkeyMonitor &monitor; QList<KeyCode> codes; TalkHotkeyMachine::Mode mode; QString calls; } cases[] = {
        {talk, talkKey, Hold, u"start end"_s},
        {talk, talkKey, Toggle, u"toggle"_s},
        {hud, chord, Hold, u"start end"_s},
    };
    for (const auto &[monitor, codes, mode, expected] : cases) {
        start(monitor, mode);
        for (const KeyCode code : codes)
            keys.press(code);
        keys.ahead += 1s; // the release is read before any timer
        for (const KeyCode code : codes)
            keys.release(code);
        EXPECT_EQ(called(), expected);

        for (const KeyCode code : codes)
            keys.press(code);
        keys.unread = [&] { // until the timer has run out
            keys.ahead -= 100ms;
            for (const KeyCode code : codes)
                keys.release(code);
        };
        platform.time().advance(1s);
        EXPECT_EQ(called(), u"tap"_s);
    }
}

TEST_F(TalkHotkeyMonitorTest, escapeIsSwallowedOnlyWhenItEndsSomething)
{
    start(talk, Hold);
    EXPECT_FALSE(keys.tap(Key::escape));
    hold({Key::rightCommand}, 1s);
    EXPECT_TRUE(keys.tap(Key::escape));
    keys.release(Key::rightCommand);
    EXPECT_EQ(called(), u"start discard"_s);

    talk.isProcessingTurn = [] { return true; };
    EXPECT_TRUE(keys.tap(Key::escape));
    EXPECT_EQ(stroke({Key::rightCommand}), u"cancel start end"_s) << "a tap or the next question";
    talk.isRecordingHold = [] { return true; };
    EXPECT_TRUE(keys.tap(Key::escape));
    EXPECT_EQ(called(), u"discard"_s);
}

TEST_F(TalkHotkeyMonitorTest, aChordAsTalkKeyNeedsBothKeysAndEndsWithEither)
{
    BrillhavenSettings::saveHotkey(Hotkey::Talk, recordedChord);
    start(talk, Hold);
    EXPECT_EQ(stroke({Key::function}), u""_s);
    EXPECT_EQ(stroke({Key::function, Key::leftControl}), u"start end"_s);
    EXPECT_EQ(stroke({Key::rightControl, Key::function}), u"start end"_s);
}

TEST_F(TalkHotkeyMonitorTest, theHudKeyWantsToBeAlone)
{
    BrillhavenSettings::saveHotkey(Hotkey::HudTalk, recordedChord);
    start(hud, Hold);
    EXPECT_EQ(stroke({Key::function, Key::rightControl}), u""_s);
    EXPECT_EQ(stroke({Key::leftShift, Key::function, Key::leftControl}), u""_s);
    for (const KeyCode intruder : {Key::leftCommand, KeyCode(8)}) {
        hold({Key::function, Key::leftControl}, 1s);
        keys.tap(intruder);
        keys.release(Key::function);
        keys.release(Key::leftControl);
        EXPECT_EQ(called(), u"start discard"_s);
    }

    BrillhavenSettings::saveHotkey(Hotkey::HudTalk, BrillhavenSettings::defaultHotkey(Hotkey::Type));
    hud.rebind();
    EXPECT_EQ(stroke({Key::leftShift, Key::rightOption}), u""_s);
    EXPECT_EQ(stroke({Key::rightOption}), u"start end"_s);
}

TEST_F(TalkHotkeyMonitorTest, stopsSilentlyAndIsNotStartedByARebind)
{
    start(talk, Hold);
    talk.start();
    hold({Key::rightCommand}, 1s);
    talk.stop();
    keys.release(Key::rightCommand);
    talk.rebind();
    EXPECT_EQ(stroke({Key::rightCommand}), u"start"_s);
    talk.start();
    EXPECT_EQ(stroke({Key::rightCommand}), u"start end"_s);
}

TEST_F(TalkHotkeyMonitorTest, aChangedKeyEndsTheHoldOfTheOldOne)
{
    start(talk, Hold);
    hold({Key::rightCommand}, 1s);
    BrillhavenSettings::saveHotkey(Hotkey::Talk, BrillhavenSettings::defaultHotkey(Hotkey::Type));
    talk.rebind();
    EXPECT_EQ(called(), u"start end"_s);
}
