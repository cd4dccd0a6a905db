#include "Agent/Loop/RivuderoToolLoop.h"

#include "Agent/Loop/BegunReply.h"
#include "Agent/Loop/BrainMessages.h"
#include "Agent/Loop/BrainQuestion.h"
#include "Agent/Loop/SmallPrompt.h"
#include "Agent/Loop/StepStatus.h"
#include "Agent/Loop/SystemPrompt.h"
#include "Agent/Loop/TalkTurnBudget.h"
#include "Agent/Loop/ToolChanges.h"
#include "Agent/Replies/BrainFailureReplies.h"
#include "Agent/Replies/ReplyNotes.h"
#include "Agent/Tools/ToolExecution.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Settings/BrainSettings.h"
#include "Tools/BrainTool.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Recovery/ProviderCLIToolOutput.h"
#include "Voice/Recovery/WrittenToolCall.h"
#include "Voice/Speaking/SpeculativeTTS.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace RivuderoToolLoop;
using namespace std::chrono_literals;
using ChatCompletionsClient::ClientError;
using ChatCompletionsClient::Response;
using ChatCompletionsClient::ToolCall;

constexpr qsizetype longestResult = 24'000;
constexpr QStringView inWordsPlease =
    u"That was a tool call written as text, so nothing was run. Answer my question in words, from what you know, and don't say that you did something.";
constexpr QStringView hasRun =
    u"## APPROVED\nThe user has said Yes to your call of %1, and it was made again just now. Its result:\n%2\n%3Repeat none of this, nor what notes above say your tools did, not even in other words: go on with what is left of the request below or, if nothing is, call no tool and say how it ended.\n\n";
constexpr QStringView wasRunBefore = u"Your calls for the same request that have run before, and stay done:\n%1\n";
constexpr QStringView ranBefore = u"done already, before the user's Yes, and not repeated.";
constexpr QStringView emptyReply =
    u"The brain sent an empty reply. Ask again, or choose another model in Settings → Brain.";
constexpr QStringView onlyCallsReply =
    u"%1 only writes tool calls as text, which can't be run. Choose another model in Settings → Brain.";

namespace {

struct ToolOutcome
{
    QString fenced;
    QString lastWord = {};
    QString change = {};
    QString failure = {};
    bool isAsked = false;
};

/// Of all calls in one answer.
struct CallOutcomes
{
    QList<BrainMessage> results;
    ToolChanges changes;
    QStringList lastWords;
};

} // namespace

static QCoro::Task<ChatCompletionsClient::ChatResult> requestChatRound(const QList<BrainMessage> &messages,
                                                                       const PreparedPrompt &prepared,
                                                                       const TurnScope &scope)
{
    const bool isFast = BrillhavenSettings::superFastMode();
    return ask({.messages = messages,
                .tools = prepared.tools,
                .temperature = prepared.tools.isEmpty() ? 0.6 : 0.4,
                .maxTokens = prepared.isApple ? (isFast ? 220 : 360) : (isFast ? 420 : 900),
                .brain = scope.brain},
               Streaming::Yes, scope);
}

static Response recoveredChatResponse(Response response, const QString &question)
{
    const ProviderCLIToolOutput::Recovery recovery =
        ProviderCLIToolOutput::textRecovery(response.content, {{.text = question}});
    response.content = recovery.content;
    for (const auto &[id, name, json] : recovery.calls)
        response.toolCalls << ToolCall{id, name, json, Json::parse(json.toUtf8()).toObject()};
    return response;
}

static QString fenced(const QString &tool, const QString &result)
{
    const bool isLonger = Text::isLongerThan(result, longestResult);
    return UntrustedContent::toolResult(u"tool:"_s + tool,
                                        isLonger ? Text::first(result, longestResult) + u"\n…cut off here"_s : result);
}

static QString failure(const QString &tool, const QString &reason)
{
    return MacActionResult::failed(tool, reason).toolLine();
}

/// A small model may write a call as text that it can't make, of a tool that the question didn't need.
static bool isOnlyWrittenCall(const Response &response, const QJsonArray &tools)
{
    QStringList names;
    for (const QJsonValue tool : tools)
        names << tool["function"_L1]["name"_L1].toString();
    return response.toolCalls.isEmpty() && WrittenToolCall::isWholeReply(response.content, names);
}

static void showStatus(const Host &host, const QString &status, const std::stop_token &stop)
{
    if (host.onStatus && !status.isEmpty() && !stop.stop_requested())
        host.onStatus(status);
}

static QString lastSaidBy(BrainMessage::Role role, const Request &request)
{
    const auto last = std::find_if(request.priorMessages.crbegin(), request.priorMessages.crend(),
                                   [role](const BrainMessage &message) { return message.role == role; });
    return last == request.priorMessages.crend() ? QString() : last->text;
}

static QCoro::Task<ToolOutcome> runToolCall(ToolCall call, Request request, std::stop_token stop)
{
    const QString name = shownToolName(call.name);
    const auto report = [&](Host::ToolPhase phase) {
        if (request.host.onTool && !stop.stop_requested())
            request.host.onTool(name, phase);
    };

    const auto &allowed = request.allowedToolNames;
    const BrainTool *tool = BrainTools::find(call.name); // brains know some by other names
    if (allowed && !allowed->isEmpty() && !allowed->contains(tool ? tool->name.toString() : call.name)) {
        log(u"[Rivudero] audit deny tool=%1"_s.arg(name));
        report(Host::ToolPhase::Denied);
        co_return {fenced(name, failure(name, u"tool not available this turn (audit)."_s))};
    }

    showStatus(request.host, u"Using %1…"_s.arg(name), stop);
    report(Host::ToolPhase::Start);
    if (stop.stop_requested())
        co_return {};
    const ToolApprovalGate::Call asked{.tool = call.name,
                                       .args = call.arguments,
                                       .origin = request.origin,
                                       .userText = request.approvalUserText,
                                       .read = request.read};
    const ToolTable::Result result = co_await execute(asked, request.host, stop);
    if (stop.stop_requested())
        co_return {.fenced = {}, .change = result.change};
    const QString text = co_await Background::ResultOf([call, result] { return fenced(call.name, result.text); });
    report(Host::ToolPhase::End);
    co_return {text, result.lastWord, result.change, result.failure, result.isAsked};
}

/// Its JSON breaks off, so some of its arguments would seem to be missing.
static bool isCutOff(const ToolCall &call, const Response &response)
{
    return response.isCutOff && call.arguments.isEmpty() && call.argumentsJSON.trimmed() != "{}"_L1;
}

/// Begins what the gate remembers of this request's calls. Another may want the same once more.
static QString asking(const Request &request)
{
    return request.approvalUserText.value_or(QString()).trimmed() + u'\n';
}

/// For the brain, which may know them by no other way: the chat above is shortened, or not shown to it.
static QString runBefore(const Request &request)
{
    constexpr qsizetype longestCall = 300;
    QStringList calls;
    for (const QString &call : ToolApprovalGate::shared().callsRun()) {
        if (call.startsWith(asking(request)))
            calls << "- "_L1 + Text::clippedLine(call.sliced(asking(request).size()), longestCall);
    }
    return calls.isEmpty() ? QString() : wasRunBefore.arg(UntrustedContent::fence(u"calls"_s, calls.join(u'\n')));
}

/// After a Yes, a weak brain would meet them by repeating what has run.
static QString withoutDemands(const QString &policy)
{
    QStringList lines = policy.split(u'\n');
    lines.removeIf([](const QString &line) { return line.contains("MUST"_L1); });
    return lines.join(u'\n');
}

static QCoro::Task<CallOutcomes> runToolCalls(Response response, Request request, TurnScope scope)
{
    CallOutcomes all;
    QHash<QString, QString> writes; // whoever makes one twice at once hasn't read what was said of the first
    for (const ToolCall &call : std::as_const(response.toolCalls)) {
        if (isCutOff(call, response)) {
            all.results << BrainMessages::toolResult(
                call.id, failure(call.name, u"cut off at the length limit; write less at once."_s));
            continue;
        }
        const QString words = asking(request) + call.name + u' ' + ToolApprovalGate::argsJSON(call.arguments);
        if (request.ranBefore.contains(words)) {
            all.results << BrainMessages::toolResult(
                call.id, MacActionResult{.action = call.name, .detail = ranBefore.toString()}.toolLine());
            continue;
        }
        const BrainTool *tool = BrainTools::find(call.name);
        const bool isWrite = tool && tool->name == u"write_file";
        if (isWrite && writes.contains(call.argumentsJSON)) {
            all.results << BrainMessages::toolResult(call.id, writes[call.argumentsJSON]);
            continue;
        }
        const ToolOutcome outcome = co_await runToolCall(call, request, scope.stop);
        all.results << BrainMessages::toolResult(call.id, outcome.fenced);
        if (isWrite)
            writes.insert(call.argumentsJSON, outcome.fenced);
        ToolChanges::Change change{.line = outcome.change,
                                   .tool = tool,
                                   .file = QFileInfo(call.arguments["path"_L1].toString()).fileName(),
                                   .order = call.arguments["message"_L1].toString()};
        if (!outcome.change.isEmpty()) {
            all.changes.done << change;
            if (!ToolApprovalPolicy::mayFollowItself(call.name))
                ToolApprovalGate::shared().noteRun(words);
            if (scope.onChange)
                scope.onChange(outcome.change);
        }
        if (outcome.isAsked && tool)
            all.changes.asked << change;
        if (!outcome.failure.isEmpty()) {
            change.line = outcome.failure;
            all.changes.failed << change;
        }
        if (!outcome.lastWord.isEmpty())
            all.lastWords << outcome.lastWord;
    }
    co_return all;
}

static QCoro::Task<PreparedPrompt> prepare(Request request, LLMProvider provider, QString state, int window)
{
    if (!needsSmallPrompt(window))
        co_return prepareSystemPrompt(state, request.policyAddendum, request.allowedToolNames, provider);
    const QStringList byNeed =
        co_await Background::ResultOf([said = request.said, before = lastSaidBy(BrainMessage::Role::User, request)] {
            return toolsByNeed(said, Utterance(before));
        });
    co_return prepareSmallPrompt(state, request.policyAddendum, request.allowedToolNames, byNeed, window);
}

/// Of a brain that calls nothing more. `told` is what the tools have said for it.
static TurnAnswer lastAnswer(const Response &response, const ToolChanges &changes, const QStringList &told, int round,
                             const OrchestratorBrainScope::Snapshot &brain)
{
    TurnAnswer reply = withNotes(response, brain);
    if (reply.isEmpty())
        reply.display = told.join(u' ');
    const QString list = listed(changes);
    if (reply.isEmpty() && round == 1 && list.isEmpty())
        return {.display = emptyReply.toString(), .isFailure = true};
    if (reply.isEmpty())
        return {list.isEmpty() ? u"I checked, but I don't have more to add."_s : list};
    // Whatever the brain says of the changes, or doesn't.
    reply.below = QString(reply.below + "\n\n"_L1 + list).trimmed();
    if (!changes.failed.isEmpty()) {
        reply.spoken =
            u"Not all of that is done; the chat says why. "_s + (reply.spoken.isEmpty() ? reply.display : reply.spoken);
    }
    return reply;
}

/// Many a brain calls one tool after the other: "tell Claude to add tests, and remind me at five" isn't done once Claude
/// has its order. "Tell Claude to add tests and push" is, if all of that went to him.
static bool mayWantMore(const Utterance &said, const ToolChanges &changes)
{
    const QString request = said.request();
    const QString order = changes.done.isEmpty() ? QString() : Utterance(changes.done.constLast().order).request();
    const bool endsWithOrder = !order.isEmpty() && request.endsWith(order, Qt::CaseInsensitive);
    // One word stands for the order, or "remind me at five and" would seem to be all there is.
    return (endsWithOrder ? Utterance(request.chopped(order.size()) + "go"_L1) : said).clauses().size() > 1;
}

static QCoro::Task<TurnAnswer> converse(Request request, TurnScope scope)
{
    const std::stop_token &stop = scope.stop;
    if (scope.isSpoken)
        SpeculativeTTS::beginTurn();
    if (!ChatCompletionsClient::isConfigured(scope.brain)) {
        const QString sessions = co_await request.host.sessionUpdates(std::nullopt);
        co_return unconfiguredBrainReply(scope.brain, sessions);
    }

    ToolChanges changes;
    QStringList told;
    if (const auto &held = request.approved) {
        const ToolCall call{held->id, held->tool, held->argsJSON, Json::parse(held->argsJSON.toUtf8()).toObject()};
        const QString before = co_await Background::ResultOf([request] { return runBefore(request); });
        Request offering = request; // this turn's tools may be others
        offering.allowedToolNames.reset();
        const CallOutcomes outcomes = co_await runToolCalls({.toolCalls = {call}}, offering, scope);
        changes.add(outcomes.changes);
        request.ranBefore = ToolApprovalGate::shared().callsRun();
        told = outcomes.lastWords;
        if (stop.stop_requested() || (!told.isEmpty() && !mayWantMore(request.said, outcomes.changes)))
            co_return TurnAnswer{told.join(u' ')};
        request.userText.prepend(hasRun.arg(held->tool, outcomes.results.constFirst().text, before));
        request.policyAddendum = withoutDemands(request.policyAddendum);
    }

    const int window = co_await BrainTraits::windowOf(scope.brain, stop);
    if (stop.stop_requested())
        co_return {};
    const QString state = co_await request.host.turnContext();
    if (stop.stop_requested())
        co_return {};
    PreparedPrompt prepared = co_await prepare(request, scope.brain.provider, state, window);
    const auto opening = [&request](const PreparedPrompt &prepared) {
        return BrainMessages::opening(
            prepared.prompt, request.priorMessages,
            {.text = prepared.notes + "\n\n"_L1 + request.userText, .images = request.images});
    };
    QList<BrainMessage> messages = opening(prepared);
    TalkTurnBudget budget;
    QJsonArray writtenTools;
    BegunReply begun(scope);
    for (int round = 1; !stop.stop_requested(); ++round) {
        showStatus(request.host, stepStatus(round, scope.brain), stop);
        begun.clear();
        auto answer = co_await requestChatRound(messages, prepared, scope);
        if (!answer && answer.error().kind == ClientError::TooLong && !needsSmallPrompt(window)) {
            // Only the server's refusal has told how small its window is.
            const int toldWindow = co_await BrainTraits::windowOf(scope.brain, stop);
            const QList<BrainMessage> since = messages.sliced(opening(prepared).size());
            prepared = co_await prepare(request, scope.brain.provider, state, toldWindow);
            messages = opening(prepared) + since;
            answer = co_await requestChatRound(messages, prepared, scope);
        }
        if (!answer)
            co_return begun.below(withChanges(changes, brainErrorReply(answer.error(), scope.brain)));

        Response response = *answer;
        if (!ProviderCLIToolOutput::hasRunnable(response.toolCalls)) {
            response.toolCalls.clear();
            if (round == 1 && !request.approved && isLocal(request.origin)) {
                response = co_await Background::ResultOf(
                    [response, words = request.userText] { return recoveredChatResponse(response, words); });
            }
        }
        if (round == 1 && isOnlyWrittenCall(response, prepared.tools) && !stop.stop_requested()) {
            if (scope.isSpoken)
                SpeculativeTTS::abandon();
            scope.onRestart();
            writtenTools = std::exchange(prepared.tools, {});
            messages << BrainMessage{.role = BrainMessage::Role::Assistant, .text = response.content}
                     << BrainMessage{.text = inWordsPlease.toString()};
            continue;
        }
        if (isOnlyWrittenCall(response, writtenTools))
            co_return TurnAnswer{.display = onlyCallsReply.arg(scope.brain.model), .isFailure = true};
        if (response.toolCalls.isEmpty() || stop.stop_requested())
            co_return lastAnswer(response, changes, told, round, scope.brain);

        if (scope.isSpoken)
            SpeculativeTTS::abandon();
        if (const auto end = budget.stopBefore(response.toolCalls, round)) {
            showStatus(request.host, end->status, stop);
            co_return withChanges(changes, end->answer);
        }

        messages << BrainMessage{.role = BrainMessage::Role::Assistant,
                                 .text = response.content,
                                 .calls = response.toolCalls,
                                 .thoughts = response.thoughts};
        const CallOutcomes outcomes = co_await runToolCalls(response, request, scope);
        for (const ToolCall &call : std::as_const(response.toolCalls))
            request.read = std::max(request.read, ToolApprovalPolicy::readBy(call.name));
        messages << outcomes.results;
        changes.add(outcomes.changes);
        told << outcomes.lastWords;
        // Beside a hand-off that failed, or a question, the others would hide it.
        if (outcomes.lastWords.size() == response.toolCalls.size() && !mayWantMore(request.said, outcomes.changes)) {
            showStatus(request.host, u"Speaking…"_s, stop);
            log(u"[Rivudero] host-final handoff SPEAK (skip model re-confirm)");
            co_return TurnAnswer{outcomes.lastWords.join(u' ')};
        }
    }
    co_return {};
}

QCoro::Task<TurnAnswer> RivuderoToolLoop::run(Request request, TurnScope scope)
{
    if (scope.stop.stop_requested())
        co_return {};
    const TurnAnswer reply = co_await converse(std::move(request), scope);
    co_return scope.stop.stop_requested() ? TurnAnswer() : reply;
}

std::optional<QString> RivuderoToolLoop::superFastCloudModelOverride(const OrchestratorBrainScope::Snapshot &brain)
{
    if (!BrillhavenSettings::superFastMode() || brain.provider != LLMProvider::OpenAI)
        return std::nullopt;
    const QString model = brain.model.trimmed().toLower();
    if (Text::containsAny(model, {u"luna", u"sol", u"terra"})
        || BrillhavenSettings::cachedCodexCatalog().contains(model, Qt::CaseInsensitive))
        return std::nullopt;
    if (APIKeyStore::oauthAccessToken())
        return u"gpt-5.6-luna"_s;
    if (model.startsWith("gpt-5"_L1) || !APIKeyStore::openAIAPIKey())
        return std::nullopt;
    return u"gpt-4o-mini"_s;
}
