/*
 * Carries one finished push-to-talk recording through to its answer. processCapturedWAV drops
 * takes that were interrupted or are too short, has the others transcribed and passes the words to
 * finishRecognizedTurn, which cleans them, asks the agent, shows the answer and may read it aloud.
 * Both look at the stop token after a wait and then leave without touching the state, so a stopped
 * turn can't write over a newer one. endWithoutWords and complete put the session back to
 * Listening and report the turn's end.
 */
#include "App/Talk/Sessions/LocalPTTVoiceSession.h"

#include "Agent/Inspector/BrainInspectorLog.h"
#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkReview.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/SpeechLexicon.h"
#include "Settings/VoiceSettings.h"
#include "Settings/WakePhraseUtil.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;

constexpr double shortestHoldSeconds = 0.25;
// The same quarter second in samples: 0.25 × 16000 = 4000. The length and the sample count are
// separate fields of the export, so a take can pass one limit and fail the other.
constexpr qsizetype fewestSamples = 4000;
constexpr double recognizerRate = 16000;
constexpr int mostWakePhrases = 3;

// Cuts one phrase per pass from the front. With the phrase "hey box", "Hey box open mail" becomes
// "open mail" in the first pass, and the second finds nothing and stops. A fourth greeting in a
// row stays in the text.
QString LocalPTTVoiceSession::stripWakePhrases(const QString &text)
{
    const QStringList phrases = WakePhraseUtil::expandedPhrases(BrillhavenSettings::wakePhrases());
    QString rest = text.trimmed();
    for (int pass = 0; pass < mostWakePhrases; ++pass) {
        // The added space lets a phrase match at the very end of the text. The space after the
        // phrase in the test keeps "hey box" from matching "hey boxer".
        const QString padded = rest + u' ';
        // The first match in the list wins, so the order counts where one phrase begins another:
        // with "hey" before "hey box", the first pass leaves "box" standing.
        const auto found = std::ranges::find_if(phrases, [&padded](const QString &phrase) {
            return padded.startsWith(phrase + u' ', Qt::CaseInsensitive);
        });
        if (found == phrases.end())
            break;
        rest = rest.mid(found->size()).trimmed();
        while (!rest.isEmpty() && QStringView(u".,!?:;").contains(rest.front()))
            rest = rest.mid(1).trimmed();
    }
    return rest;
}

QCoro::Task<> LocalPTTVoiceSession::processCapturedWAV(Export exported, std::stop_token stop)
{
    const TalkCaptureExport take = (co_await exported).value_or(TalkCaptureExport());
    const bool isTooShort = take.seconds < shortestHoldSeconds;
    const bool hasTooFewSamples = take.sampleCount16k < fewestSamples;
    // Each of these cases returns before transcribe is reached, so the file is deleted here.
    if (stop.stop_requested() || isTooShort || hasTooFewSamples || !take.interruption.isEmpty())
        deleteRecording(take.url);
    if (stop.stop_requested())
        co_return;

    log(u"PTT end samples=%1 sec=%2 peak=%3 autoEnd=false"_s.arg(take.nativeSampleCount)
            .arg(take.seconds, 0, 'f', 2)
            .arg(take.peak, 0, 'f', 4));
    // Comes before the length checks, so that a take which was cut off and is also short gives the
    // real reason.
    if (!take.interruption.isEmpty()) // half an order can mean another one
        co_return endWithoutWords(take.interruption);
    if (isTooShort) {
        enter(State::Listening, u"Too short — hold longer and speak");
        co_return onUserTranscript({});
    }
    // Reached when the length passed but the samples did not: 3200 samples are 3200 / 16000 = 0.2
    // s, too little to be worth a transcription.
    if (hasTooFewSamples) {
        const double seconds = double(take.sampleCount16k) / recognizerRate;
        log(u"short utterance %1s — skip STT"_s.arg(seconds, 0, 'f', 3));
        BrainInspectorLog::shared().noteSuppressed(u"Short utterance %1s — not sent to STT"_s.arg(seconds, 0, 'f', 2));
        co_return endWithoutWords(u"Didn't catch that — hold a bit longer");
    }

    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const QString text = co_await transcribe(take.url, stop);
    if (stop.stop_requested())
        co_return;
    log(u"STT %1ms chars=%2 engine=%3"_s.arg((clock.elapsed() - start).count())
            .arg(Text::count(text))
            .arg(engineName()));
    if (!text.isEmpty())
        co_return co_await finishRecognizedTurn(text, stop);
    log(u"empty transcript (STT failed or silence) wasAutoEnd=false"_s);
    // An error left by the transcriber says more than the general hint, so it goes first.
    endWithoutWords(DictationController::shared().talk().lastTalkSTTError().value_or(
        u"Didn't catch that — hold Right ⌘, speak clearly, release"_s));
}

QCoro::Task<> LocalPTTVoiceSession::finishRecognizedTurn(QString text, std::stop_token stop)
{
    // The setup's drill listens for the greeting itself.
    const bool isDrill = DictationController::shared().review().tutorialTalkTurn;
    // Wake phrases are cut from the raw text and the aliases are applied to what remains. In a
    // drill the greeting stays, so it doesn't end as a wake-only turn below.
    const QString words = SpeechLexicon::applyAliasesPreservingStructure(isDrill ? text : stripWakePhrases(text));
    if (words.isEmpty()) {
        log(u"wake-only transcript — wasAutoEnd=false"_s);
        co_return endWithoutWords(readyLine);
    }
    onUserTranscript(words);
    enter(State::Processing, u"Thinking…");

    // Read before the agent runs and again after it. Both must be on: replies switched on during
    // the wait stay silent for this turn.
    bool speaksReplies = BrillhavenSettings::spokenRepliesEnabled();
    // With no agent connected, the words are echoed as the answer.
    const QString answer = onAgentTurn ? co_await onAgentTurn(words) : "I heard: "_L1 + words;
    if (stop.stop_requested())
        co_return;
    log(u"agent reply chars=%1"_s.arg(Text::count(answer)));
    const Reply reply = Reply::of(answer);
    if (reply.display.isEmpty()) {
        log(u"empty display+spoken after agent — hang-up or blank brain"_s);
        co_return complete(readyLine);
    }

    onAssistantTranscript(reply.display);
    speaksReplies &= BrillhavenSettings::spokenRepliesEnabled(); // they may have been muted meanwhile
    if (!speaksReplies || reply.spoken.isEmpty())
        co_return complete(speaksReplies ? readyLine : mutedLine);
    log(u"TTS begin chars=%1"_s.arg(Text::count(reply.spoken)));
    enter(State::Speaking, u"Speaking…");
    const auto failure = co_await speakAloud(reply.spoken, stop);
    if (stop.stop_requested())
        co_return;
    log(u"TTS done"_s);
    complete(failure.value_or(readyLine.toString()));
}

// Ends a turn that has no words from the user. The empty transcript matters: TalkSessions
// finalizes the user's line with it and ends a passing HUD talk.
void LocalPTTVoiceSession::endWithoutWords(QStringView statusLine)
{
    enter(State::Listening, statusLine);
    onUserTranscript({});
    onTurnComplete();
}

// Ends a turn whose words were already handed on, so it sends no second transcript.
void LocalPTTVoiceSession::complete(QStringView statusLine)
{
    enter(State::Listening, statusLine);
    onTurnComplete();
}
