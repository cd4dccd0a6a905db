#include "App/Talk/Sessions/HeldTalkSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/SpeechLexicon.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Engines/Parakeet/ParakeetError.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Hearing/AudioCaptureService.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"
#include "Voice/Speaking/StreamingTTS.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;

namespace {

std::optional<QString> parakeetProblem()
{
    if (!ParakeetRuntime::isRuntimeInstalled())
        return ParakeetError::runtimeMissing.sentence;
    if (std::ranges::none_of(Cases::all<ParakeetModel>(),
                             [](auto model) { return ParakeetRuntime::isModelReady(model); }))
        return ParakeetError::modelMissing.sentence;
    return std::nullopt;
}

} // namespace

QCoro::Task<> HeldTalkSession::hear(QCoro::Task<Take> recording, std::stop_token stop)
{
    // The drill may have been left when the words are there.
    const bool isDrill = DictationController::shared().wizard().isTalkConfirmDrillActive();
    const Take take = co_await recording;
    if (stop.stop_requested())
        co_return AudioCaptureService::removeRecording(take.wavPath);
    if (take.wavPath.isEmpty())
        co_return endUnheard(take.problem);

    const QString heard = co_await transcribe(take.wavPath, stop);
    if (stop.stop_requested())
        co_return;
    if (heard.isEmpty())
        co_return co_await explainSilence(stop);
    if (isDrill) {
        DictationController::shared().wizard().ingestTalkDrillTranscript(HeldTalkSession::understood(heard));
        co_return endWithoutWords(u"Heard in wizard ✓");
    }
    const QString words = understood(heard);
    if (words.isEmpty()) {
        log(u"wake-only transcript — wasAutoEnd=false"_s);
        co_return endWithoutWords(readyLine);
    }

    const QString approved = (co_await review(words, stop)).value_or(QString()).trimmed();
    if (stop.stop_requested())
        co_return;
    m_isReviewing = false;
    onUserTranscript(approved);
    if (!approved.isEmpty())
        co_return co_await runTurn(approved, stop);
    if (!stop.stop_requested()) // a talk in the companion's bubble ends with the empty transcript
        complete(cancelledLine);
}

QCoro::Task<QString> HeldTalkSession::transcribe(QString wavPath, std::stop_token stop)
{
    const TranscriptionEngine engine = DictationController::shared().settings().transcriptionEngine();
    onStatusMessage(engine == TranscriptionEngine::Whisper ? u"Whisper…"_s : u"Transcribing…"_s);
    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const auto drop = [&wavPath] { AudioCaptureService::removeRecording(std::exchange(wavPath, {})); };
    const std::stop_callback dropped(stop, drop); // the program may end before the wait does
    const auto text = co_await DictationController::shared().talk().transcribeTalkWAV(wavPath, stop);
    drop();
    if (stop.stop_requested())
        co_return {};
    log(u"STT %1ms chars=%2 engine=%3"_s.arg((clock.elapsed() - start).count())
            .arg(Text::count(text.value_or(QString())))
            .arg(engineName()));
    co_return text.value_or(QString());
}

QCoro::Task<> HeldTalkSession::explainSilence(std::stop_token stop)
{
    const DictationController &dictation = DictationController::shared();
    if (const auto failure = dictation.talk().lastTalkSTTError()) {
        log(u"STT failed"_s);
        onError(*failure);
        co_return endUnheard(*failure);
    }
    std::optional<QString> problem;
    if (dictation.settings().transcriptionEngine() == TranscriptionEngine::Parakeet) {
        problem = co_await Background::ResultOf([] { return parakeetProblem(); });
        if (stop.stop_requested())
            co_return;
    }
    log(u"empty transcript (silence) wasAutoEnd=false"_s);
    if (problem)
        onError(*problem);
    endUnheard(problem.value_or(nothingHeard()));
}

QString HeldTalkSession::understood(const QString &heard) const
{
    return SpeechLexicon::applyAliasesPreservingStructure(heard);
}

QCoro::Task<std::optional<QString>> HeldTalkSession::review(QString words, std::stop_token /*stop*/)
{
    co_return words;
}

void HeldTalkSession::beginReview(const QString &words)
{
    m_isReviewing = true;
    onUserTranscript(words);
    enter(State::Listening, {});
}

QCoro::Task<> HeldTalkSession::runTurn(QString words, std::stop_token stop)
{
    enter(State::Processing, u"Thinking…");
    bool speaksReplies = BrillhavenSettings::spokenRepliesEnabled();
    const TurnAnswer reply = co_await onAgentTurn(words);
    if (stop.stop_requested())
        co_return;
    log(u"agent reply chars=%1"_s.arg(Text::count(reply.display)));
    if (reply.isEmpty()) {
        log(u"empty display+spoken after agent — hang-up or blank brain"_s);
        co_return complete(readyLine);
    }

    onAnswer(reply);
    speaksReplies &= BrillhavenSettings::spokenRepliesEnabled(); // they may have been muted meanwhile
    if (!speaksReplies) {
        onSaid(reply);
        co_return complete(mutedLine);
    }
    const QString spoken = co_await Background::ResultOf([reply] { return SpeechSanitizer::sanitizeForSpeech(reply); });
    if (stop.stop_requested())
        co_return;
    if (spoken.isEmpty())
        co_return complete(readyLine);
    log(u"TTS begin chars=%1"_s.arg(Text::count(spoken)));
    enter(State::Speaking, u"Speaking…");
    const auto failure = co_await speakAloud(reply, spoken, stop);
    if (stop.stop_requested())
        co_return;
    log(u"TTS done"_s);
    complete(failure.value_or(readyLine.toString()));
}

/// Until it has been said, or the turn is stopped. Answers with the reason if it could not be heard.
QCoro::Task<std::optional<QString>> HeldTalkSession::speakAloud(TurnAnswer answer, QString text, std::stop_token stop)
{
    const std::stop_token speech = m_speech.renew();
    const std::stop_callback endWithTurn(stop, [this] { silence(); });
    co_await onBeforeSpeech(speech);
    if (speech.stop_requested())
        co_return std::nullopt;
    LiveLipSyncBridge::shared().beginSpeech(text);
    const StreamingTTS::Request request{.text = text, .onLevel = onAudioLevel, .onStatus = onStatusMessage};
    const auto failure = co_await StreamingTTS::speak(request, speech);
    if (stop.stop_requested())
        co_return failure;
    onAudioLevel(0);
    if (!failure && !speech.stop_requested())
        onSaid(answer);
    co_return failure;
}

void HeldTalkSession::endUnheard(const QString &reason)
{
    onUnheard(reason);
    endWithoutWords(reason);
}

void HeldTalkSession::endWithoutWords(QStringView statusLine)
{
    enter(State::Listening, statusLine);
    onUserTranscript({});
    onTurnComplete();
}

void HeldTalkSession::complete(QStringView statusLine)
{
    enter(State::Listening, statusLine);
    onTurnComplete();
}
