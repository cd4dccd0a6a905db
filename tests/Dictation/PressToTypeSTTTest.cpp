#include "Dictation/PressToTypeSTT.h"

#include "Dictation/Text/DictionaryStore.h"
#include "Settings/BrillhavenSettings.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"

#include "Voice/Engines/EngineSupport.h"

using namespace Qt::StringLiterals;

TEST(PressToTypeSTT, hearsWithTheModelLanguageAndDictionaryOfDictation)
{
    TestPlatform platform;
    if (!ChildProcess::find(u"whisper-cli"_s).isEmpty())
        GTEST_SKIP() << "This machine's own whisper-cli would be found first.";
    const QString &home = platform.folders.home;
    const QString sound = writeFile(home + u"/talk-16k.wav"_s, QByteArray(256, 's'));
    writeProgram(home + u"/.local/bin/whisper-cli"_s, R"(echo "uh lantren ${10}")");
    writeFile(ModelDownloadService::modelsDirectory() + u"/ggml-base.bin"_s, QByteArray(1'000'001, 'm'));
    DictionaryStore::shared().add(u"lantren"_s, u"Lantern"_s);
    platform.preferences->standard().set(u"modelID", u"base"_s);
    platform.preferences->standard().set(u"bh.dictation.language", u"de-AT"_s);
    EXPECT_EQ(wait(PressToTypeSTT::transcribe(sound)), u"Lantern de"_s);

    BrillhavenSettings::persist(u"large"_s, u"bh.dictation.modelID");
    EXPECT_EQ(PressToTypeSTT::preferredModel(), WhisperModel::Small);
    EXPECT_FALSE(wait(PressToTypeSTT::transcribe(sound)));
}
