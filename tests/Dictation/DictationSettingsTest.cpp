#include "Dictation/DictationSettings.h"

#include "Settings/VoiceSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;

namespace {

struct DictationSettingsTest : testing::Test
{
    QStringList storedNames() const
    {
        QStringList names;
        for (const auto &[key, value] : store.entries()) {
            if (key.startsWith("bh.dictation."_L1))
                names << key.section(u'.', 2);
        }
        return names;
    }

    TestPlatform platform;
    PreferenceStore &store = liveStore();
    PreferenceStore standard;
};

} // namespace

TEST_F(DictationSettingsTest, aFirstLaunchWritesFiveKeys)
{
    DictationSettings settings(store, standard);
    settings.setTranscriptionEngine(TranscriptionEngine::Viridu);
    EXPECT_EQ(storedNames().join(u' '), u"autoPaste confirmTalkBeforeSend language preferAccuracyV1 preferWhisperAccuracyV2"_s);
}

TEST_F(DictationSettingsTest, findsWhatOlderVersionsLeft)
{
    standard.set(u"mode", u"articulate"_s);
    standard.set(u"autoPaste", false); // only the mode is looked for there without its prefix
    standard.set(u"bh.dictation.language", u"de"_s);
    store.set(u"bh.dictation.language", QString());
    store.set(u"bh.dictation.confirmBeforePaste", false);
    store.set(u"speedPreset", u"fastEnglish"_s);
    store.set(u"modelID", u"tiny"_s);
    store.set(u"bh.dictation.overlayPosition", u"left"_s);
    store.set(u"transcriptionEngine", u"parakeet"_s);
    sttEngine.set(STTEngine::Apple);

    const DictationSettings settings(store, standard);
    EXPECT_EQ(settings.mode(), DictationMode::Articulate);
    EXPECT_TRUE(settings.autoPaste());
    EXPECT_EQ(settings.language(), u"de"_s);
    EXPECT_EQ(store.truth(u"bh.dictation.confirmTalkBeforeSend"), false);
    EXPECT_EQ(settings.selectedModel(), WhisperModel::Tiny);
    EXPECT_EQ(settings.overlayPosition(), OverlayPosition::Top);
    EXPECT_EQ(store.text(u"bh.dictation.transcriptionEngine"), u"whisper"_s);
    EXPECT_EQ(sttEngine(), STTEngine::Whisper);
}

TEST_F(DictationSettingsTest, changesReachTheNextLaunch)
{
    DictationSettings settings(store, standard);
    settings.setLanguage(u"fr"_s);
    settings.setTranscriptionEngine(TranscriptionEngine::AppleSpeech);
    settings.setSpeedPreset(SpeedPreset::Accurate);
    EXPECT_EQ(settings.modelSelectionGeneration(), 0U);
    settings.setSpeedPreset(SpeedPreset::FastEnglish);
    EXPECT_EQ(settings.modelSelectionGeneration(), 1U);
    EXPECT_EQ(sttEngine(), STTEngine::Apple);

    const EngineChoice next = DictationSettings(store, standard).engineChoice();
    EXPECT_EQ(next.engine, TranscriptionEngine::AppleSpeech);
    EXPECT_EQ(next.whisperModel, WhisperModel::DistillSmallEn);
    EXPECT_EQ(next.language, u"en"_s);
}
