#include "Voice/Speaking/SpeculativeTTS.h"

#include "Platform/Platform.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/SentenceChunker.h"
#include "Voice/Speaking/SpeechClip.h"
#include "Voice/Speaking/SpeechVoices.h"
#include "Voice/Speaking/StreamingTTS.h"

namespace {

struct Speculation
{
    bool isWanted = false;
    SentenceChunker chunker;
    std::unique_ptr<SpeechClip> primed;
};

Speculation &speculation()
{
    return Platform::current().shared<Speculation>();
}

} // namespace

void SpeculativeTTS::beginTurn()
{
    speculation() = {.isWanted = BrillhavenSettings::spokenRepliesEnabled()};
}

void SpeculativeTTS::feed(const QString &piece)
{
    Speculation &turn = speculation();
    if (!turn.isWanted)
        return;
    for (const QString &sentence : turn.chunker.feed(piece)) {
        if (const QStringList clauses = StreamingTTS::clausesOf(TurnAnswer::written(sentence)); !clauses.isEmpty()) {
            turn.primed = std::make_unique<SpeechClip>(SpeechVoices::inOrder().constFirst(), clauses.constFirst());
            turn.isWanted = false;
            return;
        }
    }
}

void SpeculativeTTS::abandon()
{
    speculation() = {};
}

std::unique_ptr<SpeechClip> SpeculativeTTS::takePrimed()
{
    return std::move(speculation().primed);
}
