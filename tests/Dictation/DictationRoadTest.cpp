#include "Voice/Engines/Viridu/ViriduRuntime.h"

#include "DesktopTest.h"
#include "Dictation/DictationDesk.h"
#include "TestSoundServer.h"
#include "Voice/Engines/ToneModel.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using DictationRoad = DesktopTest;

TEST_F(DictationRoad, theRealEngineHearsTheVirtualMicrophone)
{
    TestSoundServer server;
    ASSERT_TRUE(server.start());
    DictationDesk desk;
    server.installIn(desk.platform);
    desk.dictation.setEngines(std::make_shared<SpeechEngines>());
    ToneModel tones(desk.platform);
    ASSERT_TRUE(tones.install()) << Files::read(ViriduRuntime::installLog()).value_or("").toStdString();
    const QString speech = tones.say(u"hello world"_s);

    desk.keys.press(Key::rightOption);
    ASSERT_TRUE(waitUntil([&] { return desk.dictation.statusText().startsWith("Listening"_L1); }));
    server.play(speech);
    desk.keys.release(Key::rightOption);
    waitUntil([&] {
        desk.pass(1ms);
        return desk.dictation.phase() == DictationPhase::Idle;
    });

    EXPECT_EQ(desk.typed().toLower(), u"hello world"_s) << desk.dictation.statusText().toStdString();
    EXPECT_TRUE(waitUntil([&] { return !server.isMicrophoneInUse(); }));
    EXPECT_EQ(desk.recordings(), QStringList());
}
