#include "Agent/Underlay/UnderlayReplies.h"

#include "Agent/Loop/BrainMessages.h"
#include "Agent/Loop/BrainQuestion.h"
#include "Agent/Loop/RivuderoToolLoop.h"
#include "Agent/Replies/BrainFailureReplies.h"
#include "Agent/Underlay/UnderlayReplyTexts.h"
#include "Browser/Page/HudBrowserGrounding.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace RivuderoToolLoop;

namespace {

QString setupLine(const ChatCompletionsClient::Brain &brain, QStringView subject)
{
    const QString line = BrainService::of(brain).absence.atWindow;
    if (line.isEmpty())
        return brainOfflineHint(brain, {});
    return line.contains("%1"_L1) ? line.arg(subject) : line;
}

QString textOf(const ChatCompletionsClient::ChatResult &response)
{
    return response ? response->content.trimmed() : QString();
}

void handOut(const TurnScope &scope, const QString &piece)
{
    if (scope.onDelta)
        scope.onDelta(piece);
}

} // namespace

QCoro::Task<TurnAnswer> RivuderoToolLoop::browserUnderlayReply(QString userMessage, TurnScope scope)
{
    if (!ChatCompletionsClient::isConfigured(scope.brain))
        co_return TurnAnswer{.display = setupLine(scope.brain, u"window"), .isFailure = true};
    scope.isSpoken = false; // nothing goes to the speech service before it is checked
    const BrainService::Limits limits = BrainService::of(scope.brain).limits;
    const ChatCompletionsClient::Request request{
        .messages = BrainMessages::opening(HudBrowserGrounding::systemPrompt(), {}, {.text = userMessage}),
        .modelOverride = superFastCloudModelOverride(scope.brain).value_or(QString()),
        .temperature = limits.pageTemperature,
        .maxTokens = limits.pageTokens,
        .brain = scope.brain};

    const auto streamed = co_await ask(request, Streaming::Yes, scope);
    if (scope.stop.stop_requested())
        co_return {};
    QString text = textOf(streamed);
    if (text.isEmpty()) {
        if (!streamed)
            log(u"[HUD] browser stream failed — retrying once: "_s + streamed.error().sentence);
        const auto retried = co_await ask(request, Streaming::No, scope);
        if (scope.stop.stop_requested())
            co_return {};
        if (!retried) {
            log(u"[HUD] browser underlay retry failed: "_s + retried.error().sentence);
            co_return brainErrorReply(retried.error(), scope.brain); // the window is not to blame
        }
        text = textOf(retried);
        if (text.isEmpty())
            co_return TurnAnswer{UnderlayReplyTexts::unreadableWindow.toString(),
                                 UnderlayReplyTexts::unreadableWindowSpoken.toString()};
        handOut(scope, text);
        log(u"[HUD] browser underlay retry ok · %1c"_s.arg(Text::count(text)));
    }
    co_return TurnAnswer::written(text);
}

QCoro::Task<TurnAnswer> RivuderoToolLoop::sessionUnderlayReply(QString userMessage, TurnScope scope)
{
    if (!ChatCompletionsClient::isConfigured(scope.brain))
        co_return TurnAnswer{.display = setupLine(scope.brain, u"session"), .isFailure = true};
    scope.isSpoken = false;
    const BrainService::Limits limits = BrainService::of(scope.brain).limits;
    const QString prompt = u"You are %1%2"_s.arg(VessaPersonality::currentName(), UnderlayReplyTexts::sessionRole);
    ChatCompletionsClient::Request request{.messages = BrainMessages::opening(prompt, {}, {.text = userMessage}),
                                           .temperature = 0.2,
                                           .maxTokens = limits.sessionTokens,
                                           .brain = scope.brain};

    const auto streamed = co_await ask(request, Streaming::Yes, scope);
    if (scope.stop.stop_requested())
        co_return {};
    if (!textOf(streamed).isEmpty())
        co_return TurnAnswer::written(textOf(streamed));
    if (streamed)
        co_return TurnAnswer{u"Couldn't complete an evidence-grounded read of the underlay."_s,
                             u"I couldn't summarize that session."_s};

    const auto retried = co_await ask(request, Streaming::No, scope);
    if (scope.stop.stop_requested())
        co_return {};
    if (!retried)
        co_return brainErrorReply(retried.error(), scope.brain);
    const QString text = textOf(retried);
    if (text.isEmpty())
        co_return TurnAnswer{streamed.error().sentence, u"Session read failed."_s};
    handOut(scope, text);
    co_return TurnAnswer::written(text);
}
