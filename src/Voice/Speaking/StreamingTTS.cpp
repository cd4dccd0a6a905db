/*
 * Turns a reply into speakable clauses, adds the voices in their order and lets SpeechQueue play
 * them. While clips arrive, SpeechVoices decides whether a status line is due for a voice that has
 * stepped in.
 */
#include "Voice/Speaking/StreamingTTS.h"

#include "Voice/Speaking/SentenceChunker.h"
#include "Voice/Speaking/SpeculativeTTS.h"
#include "Voice/Speaking/SpeechEarcon.h"
#include "Voice/Speaking/SpeechQueue.h"
#include "Voice/Speaking/SpeechVoices.h"
#include "Voice/SpeechSanitizer.h"

QStringList StreamingTTS::clausesOf(const TurnAnswer &answer)
{
    QStringList clauses = SentenceChunker::clauses(SpeechSanitizer::sanitizeForSpeech(answer));
    // A smiley alone would count as a failure: a service sends no sound for it.
    clauses.removeIf([](const QString &clause) {
        return std::ranges::none_of(clause, [](QChar c) { return c.isLetterOrNumber(); });
    });
    return clauses;
}

QCoro::Task<std::optional<QString>> StreamingTTS::speak(Request request, std::stop_token stop)
{
    SpeechQueue::Script script{.clauses = clausesOf({{}, request.text}), .onLevel = request.onLevel};
    // Returns before takePrimed(), so a reply without words doesn't use up the primed clip.
    if (script.clauses.isEmpty() || stop.stop_requested())
        co_return std::nullopt;
    script.voices = SpeechVoices::inOrder(request.voice);
    script.primed = SpeculativeTTS::takePrimed();
    // Only the first voice counts: no tone is played if OpenAI is merely a fallback.
    if (script.voices.constFirst().engine == SpeechVoice::OpenAI)
        script.earcon = SpeechEarcon::pcm();
    script.onSpeaking = [onStatus = request.onStatus](const SpeechClip &clip) {
        if (const auto line = SpeechVoices::noteSpeaking(clip); line && onStatus)
            onStatus(*line);
    };

    const std::optional<QString> failure = co_await SpeechQueue::play(std::move(script), stop);
    // play() returns no failure after a stop, so a cancelled reply sends no status here.
    if (failure && request.onStatus)
        request.onStatus(*failure);
    co_return failure;
}
