/*
 * Runs a turn from the recording to the spoken answer. hear transcribes the file and applies the
 * aliases, review asks the user to approve the text, and only approved words go on to runTurn,
 * which gets an answer and may speak it. explainSilence ends a turn in which nothing was heard.
 * The turns share m_history, which runTurn fills and chatCompletion sends along as context. After
 * a wait, a set stop token ends these steps before they write any state.
 */
#include "App/Talk/Sessions/RivuderoSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Talk/TalkReview.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/SpeechLexicon.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Brains/AppleFoundationLLMClient.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/PhraseTelemetry.h"
#include "Voice/Talk/TalkBrainPolicy.h"

#include <QJsonObject>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr qsizetype longestHistory = 24;

// Looks for the runtime first, as models are no use without it. One ready model of any kind is
// enough.
static std::optional<QString> parakeetProblem()
{
    if (!ParakeetRuntime::isRuntimeInstalled())
        return u"Parakeet isn’t installed — run scripts/setup-parakeet.sh."_s;
    if (std::ranges::none_of(Cases::all<ParakeetModel>(),
                             [](auto model) { return ParakeetRuntime::isModelReady(model); }))
        return u"Parakeet model missing — run scripts/setup-parakeet.sh to download it."_s;
    return std::nullopt;
}

QCoro::Task<> RivuderoSession::hear(Recording recording, std::stop_token stop)
{
    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const std::optional<QString> wavPath = co_await recording;
    // A stopped turn doesn't get as far as transcribe, so the file is deleted here. The path is
    // empty if there was no recording.
    if (stop.stop_requested())
        co_return deleteRecording(wavPath.value_or(QString()));
    if (!wavPath)
        co_return co_await explainSilence({}, stop);

    const QString text = co_await transcribe(*wavPath, stop);
    if (stop.stop_requested())
        co_return;
    if (text.isEmpty())
        co_return co_await explainSilence(DictationController::shared().talk().lastTalkSTTError(), stop);
    log(u"[Rivudero] STT %1ms engine=%2 chars=%3"_s.arg((clock.elapsed() - start).count())
            .arg(engineName())
            .arg(Text::count(text)));
    // The review gets the text with aliases applied. The log keeps both forms.
    const QString meant = SpeechLexicon::applyAliasesPreservingStructure(text);
    PhraseTelemetry::log({.recognized = text, .normalized = meant, .source = u"rivudero_stt"_s});
    co_await review(meant, stop);
}

QCoro::Task<> RivuderoSession::explainSilence(std::optional<QString> error, std::stop_token stop)
{
    // Looks for a missing installation only if no error is known and Parakeet is the chosen
    // engine. The check is awaited, so the turn may have been stopped by the time it is done.
    if (!error && DictationController::shared().settings().transcriptionEngine() == TranscriptionEngine::Parakeet) {
        error = co_await Background::ResultOf([] { return parakeetProblem(); });
        if (stop.stop_requested())
            co_return;
    }
    // The user gets a status line either way, but onError is called only for a known cause. Plain
    // silence is not reported as an error.
    enter(State::Idle, error.value_or(u"Didn't catch that — hold Right ⌘ and try again"_s));
    if (error)
        onError(*error);
    onUserTranscript({});
}

QCoro::Task<> RivuderoSession::review(QString transcript, std::stop_token stop)
{
    TalkReview &review = DictationController::shared().review();
    // Set before the callbacks below, so that whoever they reach already finds the session in
    // review.
    m_isReviewing = true;
    onUserTranscript(transcript);
    enter(State::Idle);
    // No answer, an empty one and one of blanks alone all count as a refusal.
    const QString approved = (co_await review.requestTalkApproval(transcript, stop)).value_or(QString()).trimmed();
    if (stop.stop_requested())
        co_return;
    m_isReviewing = false;
    if (!approved.isEmpty()) {
        // Sent again because the approved text may differ from the transcript shown before.
        onUserTranscript(approved);
        co_return co_await runTurn(approved, stop);
    }
    onUserTranscript({});
    // The review has handed a drill's words to the setup.
    enter(State::Idle, review.tutorialTalkTurn ? QStringView(u"Heard in wizard ✓") : cancelledLine);
}

QCoro::Task<> RivuderoSession::runTurn(QString userText, std::stop_token stop)
{
    // Must come before the answer is asked for: chatCompletion isn't given the text and finds it
    // only as the last entry of the history.
    remember(u"user"_s, userText);
    // The limit counts messages, not turns. A full history of 24 grows to 25 with the reply and to
    // 26 with the next question, so two must go, hence the loop.
    while (m_history.size() > longestHistory)
        m_history.removeFirst();
    enter(State::Thinking, u"Thinking…");

    // Speech needs the setting on here and again after the answer, so switching it on midway has
    // no effect on this turn.
    bool speaksReplies = BrillhavenSettings::spokenRepliesEnabled();
    const QString answer = co_await (onAgentTurn ? onAgentTurn(userText) : chatCompletion(stop));
    if (stop.stop_requested())
        co_return;
    const Reply reply = Reply::of(answer);
    // An empty reply is not remembered. The user's message then stays in the history without an
    // answer.
    if (reply.display.isEmpty())
        co_return enter(State::Idle, readyLine);

    // The history keeps the text as displayed, not the spoken form.
    remember(u"assistant"_s, reply.display);
    onAssistantTranscript(reply.display);
    speaksReplies &= BrillhavenSettings::spokenRepliesEnabled(); // they may have been muted meanwhile
    if (!speaksReplies || reply.spoken.isEmpty())
        co_return enter(State::Idle, speaksReplies ? readyLine : mutedLine);
    enter(State::Speaking, u"Speaking…");
    const auto failure = co_await speakAloud(reply.spoken, stop);
    // A failure to speak becomes the status line. The answer is already on display by then.
    if (!stop.stop_requested())
        enter(State::Idle, failure.value_or(readyLine.toString()));
}

void RivuderoSession::remember(const QString &role, const QString &content)
{
    m_history << QJsonObject{{"role"_L1, role}, {"content"_L1, content}};
}

// Answers from the history when no agent is connected. Its failures come back as ordinary text, so
// runTurn shows them, remembers them and may speak them like any reply.
QCoro::Task<QString> RivuderoSession::chatCompletion(std::stop_token stop)
{
    const auto brain = OrchestratorBrainScope::effective();
    const QString apple = AppleFoundationLLMClient::availability().message;
    // A provider that isn't set up is answered for here, without a request.
    if (const auto answer =
            TalkBrainPolicy::unconfiguredAnswer(brain.provider, ChatCompletionsClient::isConfigured(brain), apple))
        co_return *answer;

    const QString prompt = VessaPersonality::instructions(onNotchContext(), VessaPersonality::Rivudero::Yes);
    ChatCompletionsClient::Request request{
        .messages = m_history, .temperature = 0.7, .maxTokens = 400, .timeout = 60s, .brain = brain};
    // The prompt goes into the request's copy alone. It is built anew for each question and takes
    // no place in the history, so at most 24 + 1 messages are sent.
    request.messages.prepend(QJsonObject{{"role"_L1, "system"_L1}, {"content"_L1, prompt}});
    const auto response = co_await ChatCompletionsClient::chatBody(request, stop);
    if (!response)
        co_return TalkBrainPolicy::unconfiguredReply(brain.provider, apple) + "\n\n"_L1 + response.error().sentence;
    co_return response->content;
}
