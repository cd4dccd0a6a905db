#include "App/Activity/ActivityState.h"
#include "App/Talk/TalkState.h"
#include "Settings/VoiceSettings.h"

#include "BackgroundWork.h"
#include "FakeSpeaker.h"
#include "SpeechServer.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;

TEST(VoiceSettingsTab, findsChoosesAndPlaysAVoice)
{
    ViewStage stage;
    auto &speaker = stage.platform.use<FakeSpeaker>(stage.platform.speaker);
    speaker.isHeld = true;
    const SpeechServer edge;
    BrillhavenSettings::edgeTTSVoice.set(u"en-US-GuyNeural"_s);
    stage.show("SettingsColumn { width: 420; height: 1250; EdgeVoicePicker {} VoiceSettingsTab {} }");
    stage.savePicture(u"voice-page"_s);
    const auto count = [&] { return stage.find("edgeVoiceCount")->property("text").toString(); };
    EXPECT_TRUE(count().startsWith(u"Male · 1"));

    stage.click("edgeVoiceQuery");
    for (const char key : QByteArray(" EN-gb-s"))
        QTest::keyClick(&stage.window, key);
    EXPECT_EQ(count(), u"Male · 0 voices"_s);
    stage.click("favorite-en-US-AvaNeural");
    EXPECT_EQ(count(), u"Female · 1 voice"_s);
    EXPECT_FALSE(speaker.isOpen());

    stage.picture();
    stage.click("choice-en-GB-SoniaNeural");
    ASSERT_TRUE(waitUntil([&] { return speaker.isPlaying(); }));
    EXPECT_EQ(edge.voices, QStringList(BrillhavenSettings::edgeTTSVoice()));
    EXPECT_EQ(stage.app.activity()->statusMessage(), u"Edge voice → Sonia (en-GB)"_s);
    EXPECT_EQ(stage.app.talk()->voicePreviewPlaying(), u"en-GB-SoniaNeural"_s);
    stage.click("choice-en-GB-SoniaNeural");
    EXPECT_FALSE(speaker.isOpen() || stage.app.talk()->voicePreviewPlaying());

    stage.click("choice-openai");
    stage.picture();
    stage.click("voice-ash");
    EXPECT_TRUE(stage.find("voice-ash")->property("selected").toBool());
    EXPECT_EQ(BrillhavenSettings::animeOpenAIVoice(), u"ash"_s);
    finishBackgroundWork(stage.app);
}
