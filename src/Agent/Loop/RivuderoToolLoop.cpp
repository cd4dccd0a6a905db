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
#include "Desktop/Control/ControlAim.h"
#include "Desktop/Control/MeantControl.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Settings/BrainSettings.h"
#include "Settings/ToolSettings.h"
#include "Tools/BrainTool.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Recovery/ProviderCLIToolOutput.h"
#include "Voice/Recovery/WrittenToolCall.h"
#include "Voice/Speaking/SpeculativeTTS.h"
#include "Voice/SpeechSanitizer.h"

#include <QFileInfo>

#include <numeric>

using namespace Qt::StringLiterals;
using namespace RivuderoToolLoop;
using namespace std::chrono_literals;
using ChatCompletionsClient::ClientError;
using ChatCompletionsClient::Response;
using ChatCompletionsClient::ToolCall;

// A turn goes in rounds (`Rounds::converse`). The brain gets prompt, conversation and question. If it answers in words,
// the turn is over. If it calls tools, they run in their order, but for those that need the user's yes: these wait
// until the rest has run, so that all steps of a form stand on one card (`runToolCalls`, then `ask`). The results go to
// the brain, and the next round begins. `ToolChanges` keeps what was done and not yet told: the brain may fail or
// forget it, so it is added to the card's words or to the last answer.

constexpr qsizetype longestResult = 24'000;
constexpr QStringView inWordsPlease =
    u"That was a tool call written as text, so nothing was run. Answer my question in words, from what you know, and don't say that you did something.";
constexpr QStringView refusedCall = u"The user said No to this very call. Don't repeat it";
constexpr QStringView waitingCall =
    u"An earlier request wants the same. Its card now asks the user once more: he can say “yes” or click, and then hears what came of it. Don't call it again, nor say how it stands";
constexpr QStringView failedBefore =
    u"\nThis waited for the user's answer. What had failed before it, he may have done since: tell of that as past.";
constexpr QStringView changedSince = u"not done, as the window has changed since the user said Yes.";
constexpr QStringView notTried = u"not tried, as the step before it was not done.";
constexpr QStringView emptyReply =
    u"The brain sent an empty reply. Ask again, or choose another model in Settings → Brain.";
constexpr QStringView onlyCallsReply =
    u"%1 only writes tool calls as text, which can't be run. Choose another model in Settings → Brain.";

namespace {

/// What came of all calls in one answer.
struct CallOutcomes
{
    QList<QString> results; ///< in the order of the calls
    ToolChanges changes; ///< that the user has not been told of
    QStringList lastWords;
};

struct HeldCall
{
    qsizetype place; ///< among the calls of its answer
    PendingInvocation asked;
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

/// The result's text is fenced, as it may be anybody's.
static QCoro::Task<ToolTable::Result> runToolCall(ToolCall call, Request request, std::stop_token stop,
                                                  ToolApprovalGate::Call asked = {})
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
    asked.tool = call.name;
    asked.args = call.arguments;
    asked.origin = request.origin;
    asked.userText = request.approvalUserText;
    asked.read = request.read;
    ToolTable::Result result = co_await execute(asked, request.host, stop);
    if (stop.stop_requested())
        co_return {.text = {}, .change = result.change};
    result.text = co_await Background::ResultOf([call, text = result.text] { return fenced(call.name, text); });
    if (!result.held) // a held call has not run, and would stand in the activity list, which the brain reads
        report(Host::ToolPhase::End);
    co_return result;
}

static bool isPress(const QString &tool)
{
    return BrainTools::inWindow(tool) == BrainTool::InWindow::Presses;
}

/// Whether the call's JSON breaks off: some of its arguments would seem to be missing.
static bool isCutOff(const ToolCall &call, const Response &response)
{
    return response.isCutOff && call.arguments.isEmpty() && call.argumentsJSON.trimmed() != "{}"_L1;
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

/// The answer of a brain that calls no more tools. `told` is what the tools have said to the user in its place.
static TurnAnswer lastAnswer(const Response &response, const ToolChanges &changes, const QStringList &told, int round,
                             const OrchestratorBrainScope::Snapshot &brain)
{
    TurnAnswer reply = withNotes(response, brain);
    if (reply.isEmpty())
        reply.display = told.join(u' ');
    const QString rest = untold(changes, reply.display);
    if (reply.isEmpty() && round == 1 && rest.isEmpty())
        return {.display = emptyReply.toString(), .isFailure = true};
    if (reply.isEmpty())
        return {rest.isEmpty() ? u"I checked, but I don't have more to add."_s : rest};
    reply.below = QString(reply.below + "\n\n"_L1 + rest).trimmed();
    if (!changes.failed.isEmpty())
        reply.spoken = u"Not all of that is done; the chat says why. "_s + SpeechSanitizer::sanitizeForSpeech(reply);
    return reply;
}

/// Many a brain calls one tool after the other: "tell Claude and Codex to add tests" isn't done once Claude has its
/// order. "Tell Claude to add tests and push" is done then, if all of that went to Claude.
static bool isOneOrder(const Utterance &said, const ToolChanges &changes)
{
    static const Phrase toWhom = u"[{verb:1}] [a|a new|the|my] [{agent}] [(in|on) {project:2}] [to]";
    const QString request = said.request();
    const QString order = changes.done.isEmpty() ? QString() : Utterance(changes.done.constLast().order).request();
    return request.endsWith(order, Qt::CaseInsensitive) && toWhom.whole(request.chopped(order.size()).trimmed());
}

namespace {

/// The rounds of one turn. Where a call needs the user's yes, the turn waits for it.
class Rounds
{
public:
    Rounds(Request request, TurnScope scope) : m_request(std::move(request)), m_scope(std::move(scope)) {}

    QCoro::Task<TurnAnswer> converse();

private:
    QCoro::Task<CallOutcomes> runToolCalls(Response response);
    /// Whether the user has said yes, and all was done.
    QCoro::Task<bool> ask(QList<HeldCall> calls, Response response, CallOutcomes *all);
    void note(const ToolCall &call, const ToolTable::Result &result, CallOutcomes *all);
    bool isStopped() const { return m_scope.stop.stop_requested(); }

    Request m_request;
    TurnScope m_scope;
    ToolChanges m_changes; ///< that the user has not been told of
    QString m_look; ///< the last one at a file or folder
    QList<PendingInvocation> m_refused;
    QList<PendingInvocation> m_filledIn; ///< since the first field was agreed to
    bool m_hasWritten = false;
    bool m_hasPaused = false; ///< for a card; meanwhile another answer may have taken the chat
};

void Rounds::note(const ToolCall &call, const ToolTable::Result &result, CallOutcomes *all)
{
    const BrainTool *tool = BrainTools::find(call.name);
    ToolChanges::Change change{
        .line = result.change,
        .tool = tool,
        .file = QFileInfo(call.arguments["path"_L1].toString()).fileName(),
        .folder = Paths::abbreviatingHome(Paths::parent(result.made), Platform::current().folders.home),
        .order = call.arguments["message"_L1].toString(),
        .isCommand = !result.ran.isEmpty()};
    if (!result.ran.isEmpty())
        all->changes.ran << result.ran;
    if (!result.change.isEmpty()) {
        all->changes.done << change;
        if (m_scope.onChange)
            m_scope.onChange(result.change);
    }
    if (!result.look.isEmpty())
        m_look = result.look;
    if (result.held && tool)
        all->changes.asked << change;
    if (!result.failure.isEmpty()) {
        change.line = result.failure;
        all->changes.failed << change;
    }
    if (!result.lastWord.isEmpty())
        all->lastWords << result.lastWord;
    if (result.filledIn)
        m_filledIn << *result.filledIn;
}

/// What is filled in and pressed in one window stands on one card.
static QList<QList<HeldCall>> onCards(const QList<HeldCall> &calls)
{
    QList<QList<HeldCall>> cards;
    for (const HeldCall &call : calls) {
        if (cards.isEmpty() || !call.asked.goesOnFrom(cards.constLast().constLast().asked))
            cards << QList<HeldCall>();
        cards.last() << call;
    }
    return cards;
}

/// What needs a yes is asked about once the rest has run. It may change what is there: so looks and commands behind it come
/// afterwards, and so do the steps from one on that can't be done before. Behind a command, which may make or copy a file,
/// nothing is done with files.
QCoro::Task<CallOutcomes> Rounds::runToolCalls(Response response)
{
    // It would send a file back without what it wasn't shown before this answer.
    HostWorkspaceTools::noteShown(response.cutResults, m_scope.stop);
    CallOutcomes all;
    all.results.resize(response.toolCalls.size());
    QList<qsizetype> places(response.toolCalls.size());
    std::iota(places.begin(), places.end(), 0);
    QHash<QString, qsizetype> writes;
    QList<std::pair<qsizetype, qsizetype>> repeated; // equal writes in one answer: the second gets the first's result
    bool hasStepFailed = false; // then a form isn't complete, and must not be sent off
    bool hasPressFailed = false;
    bool isUndone = false; // what those that came after a card follow from
    bool isStepUndone = false;
    while (!places.isEmpty() && !isStopped()) {
        QList<HeldCall> held;
        bool isTooEarly = false;
        bool hasCommand = false; // among those held
        for (const qsizetype place : std::exchange(places, {})) {
            const ToolCall &call = response.toolCalls[place];
            if (isCutOff(call, response)) {
                all.results[place] = failure(call.name, u"cut off at the length limit; write less at once."_s);
                continue;
            }
            const BrainTool *tool = BrainTools::find(call.name);
            const bool isStep = BrainTools::inWindow(call.name) != BrainTool::InWindow::Nothing;
            const bool isWrite = BrainTools::atPath(call.name) == BrainTool::AtPath::Writes;
            // A command that does more than look has a card of its own.
            const bool isLook = tool && (tool->onlyReads || tool->name == u"bash");
            const bool usesFiles =
                isWrite || (tool && tool->usesFiles) || !call.arguments["cwd"_L1].toString().isEmpty();
            const bool isEarly = isStep ? isTooEarly : isLook || (usesFiles && hasCommand);
            if (!held.isEmpty() && isEarly) {
                isTooEarly |= call.name == "bash"_L1; // "Reload" shows what that has written
                places << place;
                continue;
            }
            if (isUndone && !isLook) {
                all.results[place] = failure(call.name, notTried.toString());
                continue;
            }
            if (isWrite && writes.contains(call.argumentsJSON)) {
                repeated << std::pair(place, writes[call.argumentsJSON]);
                continue;
            }
            if (isWrite)
                writes.insert(call.argumentsJSON, place);
            const ToolTable::Result result = co_await runToolCall(call, m_request, m_scope.stop,
                                                                  {.isAfterCard = isStep && !held.isEmpty(),
                                                                   .isAfterFailure = hasStepFailed,
                                                                   .isAfterFailedPress = hasPressFailed,
                                                                   .hasWritten = m_hasWritten,
                                                                   .filledIn = m_filledIn});
            if (isStep && !held.isEmpty() && result.lacksTarget) {
                isTooEarly = true;
                places << place;
                continue;
            }
            m_hasWritten |= isWrite;
            all.results[place] = result.text;
            note(call, result, &all);
            hasCommand |= result.held && result.held->target.command;
            if (result.held) {
                held << HeldCall{place, *result.held};
                const auto &control = result.held->target.control;
                isTooEarly |= control && control->node.role == "AXTab"_L1; // behind it lies another text
            } else if (isStep && result.change.isEmpty()) {
                hasStepFailed = true;
                hasPressFailed |= isPress(call.name);
            }
        }
        for (const QList<HeldCall> &together : onCards(held)) {
            const bool areSteps =
                BrainTools::inWindow(together.constFirst().asked.tool) != BrainTool::InWindow::Nothing;
            if (isStepUndone && areSteps) { // "Replace All" would delete the words for which none could be filled in
                for (const HeldCall &call : together)
                    all.results[call.place] = failure(call.asked.tool, notTried.toString());
                continue;
            }
            const bool isDone = m_request.host.confirm && !isStopped() && co_await ask(together, response, &all);
            isUndone = isUndone || !isDone;
            isStepUndone = isStepUndone || (areSteps && !isDone);
        }
    }
    for (const auto &[place, first] : std::as_const(repeated))
        all.results[place] = all.results[first];
    co_return all;
}

QCoro::Task<bool> Rounds::ask(QList<HeldCall> calls, Response response, CallOutcomes *all)
{
    QList<PendingInvocation> asked;
    for (const HeldCall &call : std::as_const(calls))
        asked << call.asked;
    asked.first().showBefore(m_filledIn);
    const auto isRefused = [this](const PendingInvocation &call) {
        return std::ranges::any_of(m_refused, [&](const PendingInvocation &refused) { return refused.repeats(call); });
    };
    Consent consent = Consent::No;
    QString later;
    if (!std::ranges::all_of(asked, isRefused)) {
        m_changes.add(all->changes);
        later = m_changes.failed.isEmpty() ? QString() : failedBefore.toString();
        all->changes = {};
        // After a yes to the first of several, the brain's words stand in the chat already.
        TurnAnswer soFar = m_hasPaused ? TurnAnswer() : withNotes(response, m_scope.brain);
        // The brain may still put right what it got wrong, once the card is answered.
        const QString rest = untold(m_changes, soFar.display, u"Not done yet"_s);
        soFar.below = QString(soFar.below + "\n\n"_L1 + rest).trimmed();
        consent = co_await m_request.host.confirm(asked, soFar);
        if (isStopped() || consent == Consent::None)
            co_return false;
        if (consent != Consent::Waits) {
            m_hasPaused = true;
            m_changes = {};
        }
    }
    if (consent != Consent::Yes) {
        const bool isRefusal = consent == Consent::No;
        if (isRefusal) {
            m_refused << asked;
            m_filledIn.clear();
        }
        for (const HeldCall &call : std::as_const(calls)) {
            all->results[call.place] =
                ToolApprovalGate::blockedMessage(
                    response.toolCalls[call.place].name,
                    {ToolApprovalGate::Decision::Deny, (isRefusal ? refusedCall : waitingCall).toString()})
                + later;
        }
        co_return false;
    }
    bool hasFailed = false, hasPressFailed = false;
    for (const HeldCall &call : std::as_const(calls)) {
        const ToolCall &made = response.toolCalls[call.place];
        const ToolTable::Result result = co_await runToolCall(
            made, m_request, m_scope.stop,
            {.isAfterFailure = hasFailed, .isAfterFailedPress = hasPressFailed, .approved = call.asked});
        all->results[call.place] = result.text + later;
        note(made, result, all);
        if (isStopped())
            co_return false;
        hasFailed = hasFailed || result.change.isEmpty();
        hasPressFailed = hasPressFailed || (result.change.isEmpty() && isPress(made.name));
        if (!result.held)
            continue;
        if (calls.size() == 1) // what it acts on has changed since, and it is another question
            co_return co_await ask({{call.place, *result.held}}, response, all);
        const ToolTable::Result undone = ToolTable::resultOf(
            *BrainTools::find(made.name), MacActionResult::failed(made.name, changedSince.toString()));
        all->results[call.place] = undone.text;
        note(made, undone, all);
    }
    co_return !hasFailed;
}

QCoro::Task<TurnAnswer> Rounds::converse()
{
    const std::stop_token &stop = m_scope.stop;
    if (m_scope.isSpoken)
        SpeculativeTTS::beginTurn();
    if (!ChatCompletionsClient::isConfigured(m_scope.brain)) {
        const QString sessions = co_await m_request.host.sessionUpdates(std::nullopt);
        co_return unconfiguredBrainReply(m_scope.brain, sessions);
    }

    const int window = co_await BrainTraits::windowOf(m_scope.brain, stop);
    if (isStopped())
        co_return {};
    const QString state = co_await m_request.host.turnContext();
    if (isStopped())
        co_return {};
    PreparedPrompt prepared = co_await prepare(m_request, m_scope.brain.provider, state, window);
    const auto opening = [this](const PreparedPrompt &prepared) {
        return BrainMessages::opening(
            prepared.prompt, m_request.priorMessages,
            {.text = prepared.notes + "\n\n"_L1 + m_request.userText, .images = m_request.images});
    };
    QList<BrainMessage> messages = opening(prepared);
    TalkTurnBudget budget;
    QJsonArray writtenTools;
    QStringList told;
    BegunReply begun(m_scope);
    for (int round = 1; !isStopped(); ++round) {
        if (m_hasPaused) {
            co_await m_request.host.untilShown();
            if (isStopped())
                co_return {};
            m_scope.isSpoken = false; // another question may be the one that is being spoken
        }
        m_hasPaused = false;
        showStatus(m_request.host, told.isEmpty() ? stepStatus(round, m_scope.brain) : told.constLast(), stop);
        begun.clear();
        auto answer = co_await requestChatRound(messages, prepared, m_scope);
        if (!answer && answer.error().kind == ClientError::TooLong && !needsSmallPrompt(window)) {
            // Only the server's refusal has told how small its window is.
            const int toldWindow = co_await BrainTraits::windowOf(m_scope.brain, stop);
            const QList<BrainMessage> since = messages.sliced(opening(prepared).size());
            prepared = co_await prepare(m_request, m_scope.brain.provider, state, toldWindow);
            messages = opening(prepared) + since;
            answer = co_await requestChatRound(messages, prepared, m_scope);
        }
        if (!answer)
            co_return begun.below(withChanges(m_changes, brainErrorReply(answer.error(), m_scope.brain)));

        Response response = *answer;
        if (!ProviderCLIToolOutput::hasRunnable(response.toolCalls)) {
            response.toolCalls.clear();
            if (round == 1 && isLocal(m_request.origin)) {
                response = co_await Background::ResultOf(
                    [response, words = m_request.userText] { return recoveredChatResponse(response, words); });
            }
        }
        if (round == 1 && isOnlyWrittenCall(response, prepared.tools) && !isStopped()) {
            if (m_scope.isSpoken)
                SpeculativeTTS::abandon();
            m_scope.onRestart();
            writtenTools = std::exchange(prepared.tools, {});
            messages << BrainMessage{.role = BrainMessage::Role::Assistant, .text = response.content}
                     << BrainMessage{.text = inWordsPlease.toString()};
            continue;
        }
        if (isOnlyWrittenCall(response, writtenTools))
            co_return TurnAnswer{.display = onlyCallsReply.arg(m_scope.brain.model), .isFailure = true};
        if (response.toolCalls.isEmpty() && !isStopped() && m_scope.onLook && !m_look.isEmpty())
            m_scope.onLook(m_look);
        if (response.toolCalls.isEmpty() || isStopped())
            co_return lastAnswer(response, m_changes, told, round, m_scope.brain);

        if (m_scope.isSpoken)
            SpeculativeTTS::abandon();
        if (const auto end = budget.stopBefore(response.toolCalls, round)) {
            showStatus(m_request.host, end->status, stop);
            co_return withChanges(m_changes, end->answer);
        }

        messages << BrainMessage{.role = BrainMessage::Role::Assistant,
                                 .text = response.content,
                                 .calls = response.toolCalls,
                                 .thoughts = response.thoughts};
        if (m_scope.onDelta && !response.content.trimmed().isEmpty())
            m_scope.onDelta(u"\n\n"_s); // else the next answer would go on in its last line
        const CallOutcomes outcomes = co_await runToolCalls(response);
        for (const ToolCall &call : std::as_const(response.toolCalls))
            m_request.read = std::max(m_request.read, ToolApprovalPolicy::readBy(call.name));
        for (qsizetype place = 0; place < outcomes.results.size(); ++place)
            messages << BrainMessages::toolResult(response.toolCalls[place].id, outcomes.results[place]);
        m_changes.add(outcomes.changes);
        if (!outcomes.changes.done.isEmpty())
            budget.noteChange();
        told << outcomes.lastWords;
        // Only if every call has its last word: a hand-off that failed has none, and must not be hidden by the others.
        if (outcomes.lastWords.size() == response.toolCalls.size() && isOneOrder(m_request.said, outcomes.changes)) {
            showStatus(m_request.host, u"Speaking…"_s, stop);
            log(u"[Rivudero] host-final handoff SPEAK (skip model re-confirm)");
            co_return TurnAnswer{outcomes.lastWords.join(u' ')};
        }
    }
    co_return {};
}

} // namespace

QCoro::Task<TurnAnswer> RivuderoToolLoop::run(Request request, TurnScope scope)
{
    if (scope.stop.stop_requested())
        co_return {};
    Rounds rounds(std::move(request), scope);
    const TurnAnswer reply = co_await rounds.converse();
    MeantControl::noteMenu({}); // the next request may mean the page's "Downloads", not the menu's
    ControlAim::noteTurnEnd();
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
