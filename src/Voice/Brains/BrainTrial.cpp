#include "Voice/Brains/BrainTrial.h"

#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

QCoro::Task<QString> BrainTrial::problemOf(ChatCompletionsClient::Brain brain, std::stop_token stop)
{
    const ChatCompletionsClient::Request question{
        .messages = {{.text = u"Reply with OK."_s}}, .maxTokens = 64, .roomToThink = 0, .brain = brain};
    const auto answer = co_await ChatCompletionsClient::chatBody(question, stop);
    if (answer || answer.error().hasAnswered())
        co_return {};
    const QString &sentence = answer.error().sentence;
    co_return answer.error().kind == ChatCompletionsClient::ClientError::Transport
        ? u"%1 doesn't answer: %2"_s.arg(BrainService::atStart(BrainService::of(brain).name), sentence)
        : sentence;
}
