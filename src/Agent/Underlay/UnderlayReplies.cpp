#include "Agent/Underlay/UnderlayReplies.h"

#include "Agent/Loop/BrainMessages.h"
#include "Agent/Loop/BrainQuestion.h"
#include "Agent/Loop/RivuderoToolLoop.h"
#include "Agent/Replies/BrainFailureReplies.h"
#include "Agent/Underlay/UnderlayReplyTexts.h"
#include "Browser/Page/HudBrowserGrounding.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace RivuderoToolLoop;

namespace {

struct Limits
{
    int pageTokens = 480;
    int sessionTokens = 320;
    double pageTemperature = 0.12;
};

Limits limitsOf(const OrchestratorBrainScope::Snapshot &brain)
{
    switch (brain.provider) {
    case LLMProvider::Local: return {520, 360};
    case LLMProvider::AppleFoundation: return {420, 280, 0.1};
    case LLMProvider::Nim: return BrillhavenSettings::isNimLocalHost(brain.nimBaseURL) ? Limits{520, 360} : Limits{};
    case LLMProvider::OpenAI:
    case LLMProvider::Grok:
    case LLMProvider::Claude: break;
    }
    return {};
}

QString setupLine(LLMProvider provider, QStringView subject)
{
    switch (provider) {
    case LLMProvider::OpenAI: return u"Need OpenAI auth in Settings to read this %1."_s.arg(subject);
    case LLMProvider::Grok: return u"Grok isn't signed in — run `grok login`, or switch brain in Settings."_s;
    case LLMProvider::Nim:
        return u"NVIDIA NIM not ready — set base URL + API key in Settings → Brain (or NVIDIA_API_KEY)."_s;
    case LLMProvider::AppleFoundation: return u"No brain is chosen yet. Pick one in Settings → Brain."_s;
    case LLMProvider::Local:
    case LLMProvider::Claude: break;
    }
    return brainOfflineHint(provider, {});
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

QCoro::Task<QString> RivuderoToolLoop::browserUnderlayReply(QString userMessage, TurnScope scope)
{
    if (!ChatCompletionsClient::isConfigured(scope.brain)) {
        scope.fail();
        co_return setupLine(scope.brain.provider, u"window");
    }
    scope.isSpoken = false; // nothing goes to the speech service before it is checked
    const Limits limits = limitsOf(scope.brain);
    const ChatCompletionsClient::Request request{
        .messages = BrainMessages::opening(HudBrowserGrounding::systemPrompt(), {}, 0, {.text = userMessage}),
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
            scope.fail();
            log(u"[HUD] browser underlay retry failed: "_s + retried.error().sentence);
        }
        text = textOf(retried);
        if (text.isEmpty())
            co_return UnderlayReplyTexts::unreadableWindow.toString();
        handOut(scope, text);
        log(u"[HUD] browser underlay retry ok · %1c"_s.arg(Text::count(text)));
    }
    co_return text;
}

QCoro::Task<QString> RivuderoToolLoop::sessionUnderlayReply(QString userMessage, TurnScope scope)
{
    if (!ChatCompletionsClient::isConfigured(scope.brain)) {
        scope.fail();
        co_return setupLine(scope.brain.provider, u"session");
    }
    scope.isSpoken = false;
    const Limits limits = limitsOf(scope.brain);
    const QString prompt = u"You are %1%2"_s.arg(VessaPersonality::currentName(), UnderlayReplyTexts::sessionRole);
    ChatCompletionsClient::Request request{.messages = BrainMessages::opening(prompt, {}, 0, {.text = userMessage}),
                                           .temperature = 0.2,
                                           .maxTokens = limits.sessionTokens,
                                           .brain = scope.brain};

    const auto streamed = co_await ask(request, Streaming::Yes, scope);
    if (scope.stop.stop_requested())
        co_return {};
    if (!textOf(streamed).isEmpty())
        co_return textOf(streamed);
    if (streamed)
        co_return u"SPEAK: I couldn't summarize that session.\nCHAT:\nCouldn't complete an evidence-grounded read of the underlay."_s;

    const auto retried = co_await ask(request, Streaming::No, scope);
    if (scope.stop.stop_requested())
        co_return {};
    if (!retried) {
        scope.fail();
        co_return brainErrorReply(retried.error(), scope.brain);
    }
    const QString text = textOf(retried);
    if (text.isEmpty())
        co_return u"SPEAK: Session read failed.\nCHAT:\n"_s + streamed.error().sentence;
    handOut(scope, text);
    co_return text;
}
