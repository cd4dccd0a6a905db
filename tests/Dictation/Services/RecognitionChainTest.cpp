#include "Dictation/Services/RecognitionChain.h"

#include "Dictation/DictationDesk.h"

using namespace Qt::StringLiterals;

TEST(RecognitionChain, onlyWhisperStandsInForAnotherEngine)
{
    using enum TranscriptionEngine;
    using enum WhisperModel;
    const struct { TranscriptionEngine engine; QList<WhisperModel> onDisk; QString asked, line; } cases[] = {
        {Viridu, {Small}, u"viridu"_s, {}},
        {AppleSpeech, {Small}, u"appleSpeech"_s, {}},
        {OpenAI, {Small}, u"openai"_s, {}},
        {Parakeet, {Tiny, Small}, u"parakeet, whisper/small"_s, u"Parakeet missed — Whisper"_s},
        {Parakeet, {}, u"parakeet"_s, {}},
        {Whisper, {SmallEn, Base}, u"whisper/base"_s, {}},
    };
    for (const auto &row : cases) {
        const auto engines = std::make_shared<ScriptedEngines>();
        engines->whisperModels = row.onDisk;
        QString line;
        const RecognitionChain::Request request{.choice = {row.engine, Small, {}, {}},
                                                .wavPath = {},
                                                .onFallback = [&line](const QString &told) { line = told; }};
        const Transcription heard = wait(RecognitionChain::transcribe(engines, request, {}));
        EXPECT_EQ(engines->asked.join(", "_L1).remove(" transcribe"_L1), row.asked);
        EXPECT_EQ(line, row.line);
        EXPECT_TRUE(engines->asked.last().startsWith(heard.error().sentence.section(u' ', 0, 0)));
    }
}
