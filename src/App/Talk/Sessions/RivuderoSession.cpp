#include "App/Talk/Sessions/RivuderoSession.h"

#include "Agent/Loop/BrainMessages.h"
#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkReview.h"
#include "Platform/Platform.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Hearing/VoiceCommandEngine.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/PhraseTelemetry.h"
#include "Voice/Talk/TalkBrainPolicy.h"

#include <QJsonObject>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr qsizetype longestHistory = 24;

RivuderoSession::RivuderoSession()
    : HeldTalkSession({.name = u"Rivudero",
                       .recording = u"Hold to talk — release when done",
                       .nothingHeard = u"Didn't catch that — hold {talk} and try again"})
{
}

RivuderoSession::~RivuderoSession() = default;

void RivuderoSession::openRecorder()
{
    if (!m_stt) {
        m_stt = std::make_unique<VoiceCommandEngine>(Platform::current(), warmTalkSTT);
        m_stt->onMicLevel = [this](float level) { onMicLevel(level); };
        m_stt->onError = [this](const QString &message) { abortHold(message); };
    }
    m_stt->beginPushToTalk();
}

QCoro::Task<HeldTalkSession::Take> RivuderoSession::closeRecorder(std::chrono::duration<double> /*held*/,
                                                                  std::stop_token /*stop*/)
{
    const QString problem = nothingHeard();
    auto recording = m_stt->releaseListening();
    m_stt->clearRecording(); // the file is the turn's alone, and a newer press is safe from it
    const std::optional<QString> path = co_await recording;
    co_return path ? Take{*path} : Take{{}, problem};
}

void RivuderoSession::dropRecording()
{
    m_stt->stopCapture();
    m_stt->clearRecording();
}

QString RivuderoSession::understood(const QString &heard) const
{
    const QString meant = HeldTalkSession::understood(heard);
    PhraseTelemetry::log({.recognized = heard, .normalized = meant, .source = u"rivudero_stt"_s});
    return meant;
}

QCoro::Task<std::optional<QString>> RivuderoSession::review(QString words, std::stop_token stop)
{
    beginReview(words);
    co_return co_await DictationController::shared().review().requestTalkApproval(words, stop);
}

void RivuderoSession::remember(BrainMessage::Role role, const QString &text)
{
    m_history << BrainMessage{role, text};
}

QCoro::Task<TurnAnswer> RivuderoSession::answerAlone(QString words, std::stop_token stop)
{
    const auto brain = OrchestratorBrainScope::effective();
    if (const auto answer = TalkBrainPolicy::unconfiguredAnswer(brain, ChatCompletionsClient::isConfigured(brain)))
        co_return *answer;

    const QString prompt = VessaPersonality::instructions(co_await onNotchContext(), VessaPersonality::Rivudero::Yes);
    const ChatCompletionsClient::Request request{.messages = BrainMessages::opening(prompt, m_history, {.text = words}),
                                                 .temperature = 0.7,
                                                 .maxTokens = 400,
                                                 .timeout = 60s,
                                                 .brain = brain};
    remember(BrainMessage::Role::User, words);
    while (m_history.size() > longestHistory)
        m_history.removeFirst();
    const auto response = co_await ChatCompletionsClient::chatBody(request, stop);
    if (!response) {
        TurnAnswer failure = TalkBrainPolicy::unconfiguredReply(brain);
        failure.display += "\n\n"_L1 + response.error().sentence;
        co_return failure;
    }
    if (!stop.stop_requested())
        remember(BrainMessage::Role::Assistant, response->content);
    co_return TurnAnswer::written(response->content);
}
