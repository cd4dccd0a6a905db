#include "Settings/VoiceSettings.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using VoiceSettings = SettingsTest;

TEST_F(VoiceSettings, readRetiredValuesAsTheirSuccessors)
{
    using enum STTEngine;
    expectReads(sttEngine, {{u"auto"_s, Apple}, {u"super_whisper"_s, Apple}, {u"openai"_s, OpenAI}, {u"gone"_s, Viridu}});

    store.set(u"brillhaven.rivuderoEngine", u"local_realtime"_s);
    EXPECT_EQ(rivuderoEngine(), RivuderoEngine::MeadowStyle);
    store.set(u"brillhaven.rivuderoEngine", u"realtime_s2s"_s);
    EXPECT_FALSE(isLocalPTT(rivuderoEngine()));
}

TEST_F(VoiceSettings, moveOnlyTheSystemRecognizerToParakeetAndOnlyOnce)
{
    const struct { std::optional<QString> before, after; } cases[] = {
        {u"apple"_s, u"parakeet"_s},
        {u"super_whisper"_s, u"parakeet"_s},
        {u"whisper"_s, u"whisper"_s},
        {{}, {}},
    };
    for (const auto &[before, after] : cases) {
        store.set(u"brillhaven.fmNotch1RivuderoParakeet", {});
        store.set(sttEngine.key, before);
        applyRivuderoParakeetDefaultIfNeeded();
        EXPECT_EQ(store.text(sttEngine.key), after);
    }
    sttEngine.set(STTEngine::Apple);
    applyRivuderoParakeetDefaultIfNeeded();
    EXPECT_EQ(sttEngine(), STTEngine::Apple);
}

TEST_F(VoiceSettings, acceptOnlyKnownVoices)
{
    expectReads(realtimeVoice, {{u"Alloy"_s, u"marin"_s}, {u"alloy"_s, u"alloy"_s}});
    expectReads(animeOpenAIVoice, {{u"Alloy"_s, u"alloy"_s}, {u"gone"_s, u"nova"_s}});
    realtimeVoice.set(u"ALLOY"_s);
    EXPECT_EQ(store.text(realtimeVoice.key), u"alloy"_s);
    realtimeVoice.set(u"gone"_s);
    EXPECT_EQ(store.text(realtimeVoice.key), u"marin"_s);
}

TEST_F(VoiceSettings, listEachPhraseOnceTheLongestFirst)
{
    wakePhrasesRaw.set(u"Hey Vessel!; yo; ok ilvane,?!\ngood morning"_s);
    EXPECT_EQ(wakePhrases(), (QStringList{u"good morning"_s, u"hey vessa"_s, u"ok ilvane"_s, u"yo"_s}));

    const QString builtInText = sleepPhrasesRaw();
    const QStringList builtIn = sleepPhrases();
    store.set(u"brillhaven.sleepPhrases", u"thank you, thanks vessel, goodbye, that's all, stop listening\n"_s);
    EXPECT_EQ(sleepPhrasesRaw(), builtInText);
    store.set(u"brillhaven.sleepPhrases", u"stop, that will do for today"_s);
    EXPECT_EQ(sleepPhrases(), QStringList{u"that will do for today"_s} + builtIn);
}
