#include "Dictation/Services/EngineReadiness.h"

#include "Voice/Engines/Viridu/ViriduInstaller.h"

#include "Dictation/DictationDesk.h"

using namespace Qt::StringLiterals;
using enum TranscriptionEngine;

TEST(EngineReadiness, followsTheChosenEngineAndItsInstallation)
{
    DictationDesk desk;
    const EngineReadiness &readiness = desk.dictation.readiness();
    EXPECT_EQ(desk.engines->warmed, QList{Viridu});

    desk.engines->whisperModels = {WhisperModel::Small};
    desk.settings.setTranscriptionEngine(Whisper);
    desk.pass({});
    EXPECT_EQ(readiness.modelStatus(), u"Whisper Small ⭐ warm"_s);

    desk.engines->isReady = false;
    desk.settings.setTranscriptionEngine(Viridu);
    desk.pass({});
    EXPECT_FALSE(readiness.modelReady());
    EXPECT_EQ(desk.dictation.statusText(), u"viridu missing"_s);
    desk.dictation.settings().setEnabled(false);
    desk.dictation.settings().setEnabled(true);
    EXPECT_EQ(desk.dictation.statusText(), u"viridu missing"_s);
    desk.dictation.setStatusText(u"Failed: viridu missing"_s); // as after a press
    desk.dictation.setErrorMessage(u"viridu missing"_s);

    desk.engines->isReady = true;
    desk.engines->warmed.clear();
    Q_EMIT ViriduInstaller::shared().afterInstall();
    EXPECT_TRUE(readiness.modelReady());
    EXPECT_EQ(desk.dictation.statusText(), u"Hold Right Alt to type"_s);
    EXPECT_FALSE(desk.dictation.errorMessage());
    EXPECT_EQ(desk.engines->warmed, QList{Viridu});
}

TEST(EngineReadiness, aNewUserIsToldWhereToGo)
{
    DictationDesk desk;
    desk.dictation.setEngines(std::make_shared<SpeechEngines>());
    desk.dictate({});
    EXPECT_EQ(desk.dictation.livePreview(),
              u"Download Viridu 2 in Settings → Type. Your words are kept: tap Right Alt to try again."_s);
}
