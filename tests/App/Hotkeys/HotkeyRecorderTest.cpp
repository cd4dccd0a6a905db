#include "App/Hotkeys/HotkeyRecorder.h"

#include "App/Hotkeys/TalkHotkeyMonitor.h"

#include "Dictation/DictationDesk.h"
#include "FakeKeys.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct HotkeyRecorderTest : testing::Test
{
    HotkeyRecorderTest()
    {
        QObject::connect(&recorder, &HotkeyRecorder::captured, [this](const HotkeyBinding &binding) { labels << binding.label; });
    }

    TestPlatform platform;
    FakeKeys &keys = FakeKeys::installIn(platform);
    HotkeyRecorder recorder;
    QStringList labels;
};

} // namespace

TEST_F(HotkeyRecorderTest, takesTheFirstKeyThatQualifies)
{
    keys.press(Key::leftCommand);
    keys.press(Key::leftShift);
    recorder.startRecording();
    EXPECT_FALSE(keys.tap(Key::capsLock));
    keys.release(Key::leftShift);
    EXPECT_TRUE(recorder.recording());

    EXPECT_TRUE(keys.press(40));
    EXPECT_FALSE(keys.press(38));
    EXPECT_EQ(labels, QStringList{u"Super+K"_s});
    EXPECT_FALSE(recorder.recording());
}

TEST_F(HotkeyRecorderTest, aModifierCountsAloneOnceItIsLetGo)
{
    recorder.startRecording();
    keys.press(Key::leftControl);
    keys.press(Key::leftShift);
    keys.press(38);
    keys.release(38);
    keys.release(Key::leftShift);
    keys.release(Key::leftControl);
    recorder.startRecording();
    keys.press(Key::leftControl);
    EXPECT_TRUE(recorder.recording());
    keys.release(Key::leftControl);
    EXPECT_EQ(labels, (QStringList{u"Ctrl+Shift+J"_s, u"Left Ctrl"_s}));
}

TEST_F(HotkeyRecorderTest, escapeAndSixSecondsEndItWithoutAChange)
{
    recorder.startRecording();
    platform.time().advance(3s);
    EXPECT_TRUE(keys.tap(Key::escape));
    EXPECT_FALSE(recorder.recording());

    recorder.startRecording();
    platform.time().advance(5999ms);
    EXPECT_TRUE(recorder.recording()) << "the time-out of the first attempt";
    platform.time().advance(1ms);
    EXPECT_FALSE(recorder.recording());
    keys.tap(40);
    EXPECT_EQ(labels, QStringList());
}

TEST_F(HotkeyRecorderTest, noOtherHotkeyWorksMeanwhile)
{
    TalkHotkeyMonitor talk(keys, *platform.clock);
    talk.machine.mode = TalkHotkeyMachine::Mode::Hold;
    int starts = 0, ends = 0;
    talk.onPushToTalkStart = [&starts] { ++starts; };
    talk.onPushToTalkEnd = [&ends] { ++ends; };
    talk.start();
    const KeyCode talkKey = talk.machine.binding.primaryKeyCode;

    recorder.startRecording();
    keys.press(talkKey);
    platform.time().advance(1s);
    keys.release(talkKey);
    EXPECT_EQ(starts, 0);
    EXPECT_EQ(labels, QStringList{u"Right Super"_s});

    keys.press(talkKey);
    platform.time().advance(1s);
    EXPECT_EQ(starts, 1);
    recorder.startRecording();
    keys.release(talkKey);
    EXPECT_EQ(ends, 1) << "what was held already ends";
    keys.tap(Key::escape);
}

TEST(HotkeyRecorder, theKeyThatDictatesSoFarOpensNoMicrophone)
{
    DictationDesk desk;
    HotkeyRecorder recorder;
    recorder.startRecording();
    desk.keys.press(Key::rightOption);
    desk.pass(1s);
    EXPECT_FALSE(desk.microphone.isOpen());
    desk.letGo();
    EXPECT_FALSE(recorder.recording());

    desk.speak();
    EXPECT_TRUE(desk.microphone.isOpen());
    recorder.startRecording();
    desk.letGo();
    EXPECT_FALSE(desk.microphone.isOpen());
}
