#include "Agent/Loop/RivuderoToolLoop.h"

#include "Agent/Loop/BrainMessages.h"
#include "Agent/Loop/BrainQuestion.h"
#include "Agent/Loop/StepStatus.h"
#include "Agent/Loop/SystemPrompt.h"
#include "Agent/Loop/TalkTurnBudget.h"
#include "Agent/Replies/BrainFailureReplies.h"
#include "Agent/Tools/ToolExecution.h"
#include "Agent/Tools/ToolResultVerification.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"
#include "Settings/BrainSettings.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Recovery/ProviderCLIToolOutput.h"
#include "Voice/Speaking/SpeculativeTTS.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;
using namespace RivuderoToolLoop;
using namespace std::chrono_literals;
using ChatCompletionsClient::Response;
using ChatCompletionsClient::ToolCall;

constexpr qsizetype longestResult = 24'000;

namespace {

struct ToolOutcome
{
    QString fenced;
    std::optional<QString> hostFinalReply = {};
};

} // namespace

static std::chrono::seconds timeoutOf(const OrchestratorBrainScope::Snapshot &brain)
{
    if (brain.provider == LLMProvider::Nim)
        return BrillhavenSettings::isNimLocalHost(brain.nimBaseURL) ? 120s : 90s;
    return brain.provider == LLMProvider::Local || brain.provider == LLMProvider::AppleFoundation ? 120s : 30s;
}

static QCoro::Task<ChatCompletionsClient::ChatResult> requestChatRound(const QJsonArray &messages,
                                                                       const PreparedPrompt &prepared,
                                                                       const TurnScope &scope)
{
    const bool isFast = BrillhavenSettings::superFastMode();
    return ask({.messages = messages,
                .tools = prepared.tools,
                .temperature = prepared.tools.isEmpty() ? 0.6 : 0.4,
                .maxTokens = prepared.isApple ? (isFast ? 220 : 360) : (isFast ? 420 : 900),
                .timeout = timeoutOf(scope.brain),
                .brain = scope.brain},
               Streaming::Yes, scope);
}

static Response recoveredChatResponse(const QString &content, const QJsonArray &messages)
{
    const ProviderCLIToolOutput::Recovery recovery = ProviderCLIToolOutput::textRecovery(content, messages);
    Response response{.content = recovery.content};
    for (const auto &[id, name, json] : recovery.calls)
        response.toolCalls << ToolCall{id, name, json, Json::parse(json.toUtf8()).toObject()};
    return response;
}

static QString fenced(const QString &tool, const QString &result)
{
    return UntrustedContent::fence(u"tool:"_s + tool, Text::first(result, longestResult));
}

static QString verified(const ToolCall &call, const QString &result)
{
    const auto note = ToolResultVerification::verify(call.name, call.arguments, result);
    if (!note)
        return result;
    log(u"[Rivudero] %1"_s.arg(note->section(": /"_L1, 0, 0))); // without the user's path
    return result + "\n\n"_L1 + *note;
}

/// Any other result may quote a file or a session that imitates the marker.
static std::optional<QString> hostFinalReply(const ToolCall &call, const QString &result)
{
    if (call.name != "continue_session"_L1 || !Text::startsWithAny(result, {u"OK:", u"DELEGATION_COMPLETE"}))
        return std::nullopt;
    return SessionTrackRegistry::hostFinalSpeakReply(result);
}

static void showStatus(const Host &host, const QString &status, const std::stop_token &stop)
{
    if (host.onStatus && !status.isEmpty() && !stop.stop_requested())
        host.onStatus(status);
}

static QCoro::Task<ToolOutcome> runToolCall(ToolCall call, Request request, std::stop_token stop)
{
    const QString name = shownToolName(call.name);
    const auto report = [&](Host::ToolPhase phase) {
        if (request.host.onTool && !stop.stop_requested())
            request.host.onTool(name, phase);
    };

    const auto &allowed = request.allowedToolNames;
    if (allowed && !allowed->isEmpty() && !allowed->contains(call.name)) {
        log(u"[Rivudero] audit deny tool=%1"_s.arg(name));
        report(Host::ToolPhase::Denied);
        co_return {fenced(name, u"FAILED: %1 — tool not available this turn (audit)."_s.arg(name))};
    }

    showStatus(request.host, u"Using %1…"_s.arg(name), stop);
    report(Host::ToolPhase::Start);
    if (stop.stop_requested())
        co_return {};
    const QString result =
        co_await execute({call.name, call.arguments, request.origin, request.approvalUserText}, request.host, stop);
    if (stop.stop_requested())
        co_return {};
    const ToolOutcome outcome = co_await Background::ResultOf([call, result] {
        return ToolOutcome{fenced(call.name, verified(call, result)), hostFinalReply(call, result)};
    });
    report(Host::ToolPhase::End);
    co_return outcome;
}

static QCoro::Task<QString> converse(Request request, TurnScope scope)
{
    const std::stop_token &stop = scope.stop;
    if (scope.isSpoken)
        SpeculativeTTS::beginTurn();
    if (!ChatCompletionsClient::isConfigured(scope.brain)) {
        const QString sessions = co_await request.host.sessionUpdates(std::nullopt);
        co_return unconfiguredBrainReply(scope.brain.provider, sessions);
    }

    const PreparedPrompt prepared = prepareSystemPrompt(request.host.notchContext(), request.policyAddendum,
                                                        request.allowedToolNames, scope.brain.provider);
    QJsonArray messages =
        BrainMessages::opening(prepared.prompt, request.priorMessages, prepared.isApple ? 8 : 16, request.userText);
    TalkTurnBudget budget;
    QString begun;
    scope.onDelta = [&begun, show = scope.onDelta](const QString &piece) {
        begun += piece;
        if (show)
            show(piece);
    };
    for (int round = 1; !stop.stop_requested(); ++round) {
        showStatus(request.host, stepStatus(round, scope.brain), stop);
        begun.clear();
        const auto answer = co_await requestChatRound(messages, prepared, scope);
        if (!answer) {
            const QString reply = brainErrorReply(answer.error(), scope.brain);
            const QString read = SpeechSanitizer::chatPart(begun).trimmed(); // must not vanish under the user's eyes
            if (scope.isSpoken && !read.isEmpty())
                co_return u"SPEAK: %1\nCHAT:\n%2\n\n%3"_s.arg(SpeechSanitizer::sanitizeForSpeech(reply),
                                                              SpeechSanitizer::chatPart(reply), read);
            co_return read.isEmpty() ? reply : reply + "\n\n"_L1 + read;
        }

        Response response = *answer;
        if (!ProviderCLIToolOutput::hasRunnable(response.toolCalls)) {
            response.toolCalls.clear();
            if (round == 1 && isLocal(request.origin)) {
                response = co_await Background::ResultOf(
                    [content = response.content, messages] { return recoveredChatResponse(content, messages); });
            }
        }
        if (response.toolCalls.isEmpty() || stop.stop_requested()) {
            const QString text = response.content.trimmed();
            co_return text.isEmpty() ? u"I checked, but I don't have more to add."_s : text;
        }

        if (scope.isSpoken)
            SpeculativeTTS::abandon();
        if (const auto end = budget.stopBefore(response.toolCalls, round)) {
            showStatus(request.host, end->status, stop);
            co_return end->reply;
        }

        messages << BrainMessages::assistantToolCallMessage(response.content, response.toolCalls);
        std::optional<QString> finalReply;
        for (const ToolCall &call : std::as_const(response.toolCalls)) {
            const ToolOutcome outcome = co_await runToolCall(call, request, stop);
            messages << BrainMessages::toolResult(call.id, outcome.fenced);
            if (outcome.hostFinalReply)
                finalReply = outcome.hostFinalReply;
        }
        if (finalReply) {
            showStatus(request.host, u"Speaking…"_s, stop);
            log(u"[Rivudero] host-final handoff SPEAK (skip model re-confirm)");
            co_return *finalReply;
        }
    }
    co_return {};
}

QCoro::Task<QString> RivuderoToolLoop::run(Request request, TurnScope scope)
{
    if (scope.stop.stop_requested())
        co_return {};
    const QString reply = co_await converse(std::move(request), scope);
    co_return scope.stop.stop_requested() ? QString() : reply;
}

std::optional<QString> RivuderoToolLoop::superFastCloudModelOverride(const OrchestratorBrainScope::Snapshot &brain)
{
    if (!BrillhavenSettings::superFastMode() || brain.provider != LLMProvider::OpenAI)
        return std::nullopt;
    const QString model = brain.cloudModel.trimmed().toLower();
    if (Text::containsAny(model, {u"luna", u"sol", u"terra"})
        || BrillhavenSettings::cachedCodexCatalog().contains(model, Qt::CaseInsensitive))
        return std::nullopt;
    if (APIKeyStore::oauthAccessToken())
        return u"gpt-5.6-luna"_s;
    if (model.startsWith("gpt-5"_L1) || !APIKeyStore::openAIAPIKey())
        return std::nullopt;
    return u"gpt-4o-mini"_s;
}
