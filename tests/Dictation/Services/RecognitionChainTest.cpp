#include "Dictation/Services/RecognitionChain.h"

#include "Dictation/DictationDesk.h"

using namespace Qt::StringLiterals;

TEST(RecognitionChain, oneOtherEngineAtMostTakesOver)
{
    using enum TranscriptionEngine;
    using enum WhisperModel;
    using enum RecognitionChain::Reader;
    const struct { TranscriptionEngine engine; QList<WhisperModel> onDisk; QString asked, line; RecognitionChain::Reader reader = User; } cases[] = {
        {Viridu, {Small}, u"viridu"_s, {}},
        {AppleSpeech, {Small}, u"appleSpeech"_s, {}},
        {OpenAI, {Small}, u"openai, appleSpeech"_s, u"OpenAI STT missed — System Speech"_s},
        {Parakeet, {Tiny, Small}, u"parakeet, whisper/small"_s, u"Parakeet missed — Whisper"_s},
        {Parakeet, {}, u"parakeet, appleSpeech"_s, u"Parakeet missed — System Speech"_s},
        {Whisper, {SmallEn, Base}, u"whisper/base, appleSpeech"_s, u"Whisper missed — System Speech"_s},
        {OpenAI, {Small}, u"openai"_s, {}, Brain},
        {Parakeet, {}, u"parakeet"_s, {}, Brain},
        {Parakeet, {Small}, u"parakeet, whisper/small"_s, u"Parakeet missed — Whisper"_s, Brain},
        {AppleSpeech, {}, u"appleSpeech"_s, {}, Brain},
    };
    for (const auto &row : cases) {
        const auto engines = std::make_shared<ScriptedEngines>();
        engines->whisperModels = row.onDisk;
        QString line;
        const RecognitionChain::Request request{.choice = {row.engine, Small, {}, {}},
                                                .wavPath = {},
                                                .onFallback = [&line](const QString &told) { line = told; },
                                                .reader = row.reader};
        const Transcription heard = wait(RecognitionChain::transcribe(engines, request, {}));
        EXPECT_EQ(engines->asked.join(", "_L1).remove(" transcribe"_L1), row.asked);
        EXPECT_EQ(line, row.line);
        EXPECT_TRUE(engines->asked.last().startsWith(heard.error().sentence.section(u' ', 0, 0)));
    }
}
