/*
 * Puts one tiny question to a brain through `chatBody` and turns a failure into a sentence for the
 * user.
 */
#include "Voice/Brains/BrainTrial.h"

#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

QCoro::Task<QString> BrainTrial::problemOf(ChatCompletionsClient::Brain brain, std::stop_token stop)
{
    const ChatCompletionsClient::Request question{
        .messages = {{.text = u"Reply with OK."_s}}, .maxTokens = 64, .roomToThink = 0, .brain = brain};
    const auto answer = co_await ChatCompletionsClient::chatBody(question, stop);
    // A reply without words counts as success too: 64 tokens with no room to think may be used up
    // before the first word.
    if (answer || answer.error().hasAnswered())
        co_return {};
    const ChatCompletionsClient::ClientError &error = answer.error();
    const BrainService service = BrainService::of(brain);
    const QString name = BrainService::atStart(service.name);
    if (error.kind == ChatCompletionsClient::ClientError::Transport)
        co_return u"%1 doesn't answer: %2"_s.arg(name, error.sentence);
    // The status tells a refused key from other failures, whose sentence is passed on as it is.
    co_return service.refusesKeyBy(error.status) ? u"%1 refuses this key or sign-in — %2"_s.arg(name, error.sentence)
                                                 : error.sentence;
}
