/*
 * Gets a verdict on a turn from a language model. `verify` works out the depth, which sets the
 * instructions, the limits and the choice of judge, and then asks up to two judges in turn. The
 * agent bridge comes first for the deeper levels, and an empty result from it means that the brain
 * is asked through chat completions. Both replies go through `parseVerdictJSON`, and the depth is
 * filled in at the end.
 */
#include "Agent/Verifier/WorkVerifier.h"

#include "Agent/Loop/BrainMessages.h"
#include "Agent/Sidecar/AgentBridge.h"
#include "Agent/Verifier/JudgePrompts.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"
#include "Voice/Brains/ChatCompletionsClient.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace WorkVerifier;

namespace {

// Holds for `findings` and `checked` separately.
constexpr qsizetype mostEntries = 8;
// Limits the bridge's event stream at each depth; `Effort::timeout` applies to the chat
// completions request only.
constexpr auto longestJudgement = 55s;

// What a judge may read and spend at one depth. The bridge takes only `instructions` from it;
// `verify` uses `replyCharacters` to cut the reply for both judges.
struct Effort
{
    QStringView instructions;
    qsizetype replyCharacters;
    int tokens;
    std::chrono::seconds timeout;
};

Effort effortFor(Depth depth)
{
    switch (depth) {
    case Depth::Light: return {JudgePrompts::light, 1200, 280, 35s};
    case Depth::Standard: return {JudgePrompts::standard, 3200, 550, 35s};
    // Hard leaves the switch for the return below it, so the function returns a value on each path
    // without a `default`.
    case Depth::Hard: break;
    }
    return {JudgePrompts::hard, 5500, 900, 55s};
}

/// The turn as a judge reads it.
struct Exhibit
{
    QString request, skill, tools, work;
};

// The parameters are taken by value, as a coroutine outlives the call that starts it and
// references might dangle after the first wait. An empty result sends `verify` on to the brain.
QCoro::Task<std::optional<Verdict>> verifyViaGrok(Exhibit exhibit, Effort effort, std::stop_token stop)
{
    if (LoopbackPort::isClosed(quint16(AgentBridge::baseURL().port()))) // most users run no such bridge
        co_return std::nullopt;
    AgentBridge bridge;
    // One `arg` call with all the values fills the places in a single pass, so a "%2" in the
    // user's text isn't taken for a place.
    const AgentBridge::Run run{.task = JudgePrompts::sidecarTask.arg(effort.instructions, exhibit.request,
                                                                     exhibit.skill, exhibit.tools, exhibit.work),
                               .brain = QJsonObject{{"provider"_L1, "grok"_L1}},
                               .engine = u"native"_s,
                               .tools = false};
    const auto started = co_await bridge.start(run, stop);
    if (!started) {
        log(u"[Verify] Grok path failed: %1"_s.arg(started.error().errorDescription));
        co_return std::nullopt;
    }

    QString answer;
    std::stop_source done;
    // The wait ends through `done`, either when the caller stops or when the run is over. If
    // `stop` was requested already, the callback runs right here.
    const std::stop_callback given(stop, [&done] { done.request_stop(); });
    // Refers to locals of this coroutine, which stay alive while the stream is awaited. An event
    // that ends the run is still read for text, as there is no return after the stop request.
    const auto collect = [&answer, &done](const AgentEventDTO &event) {
        if (event.endsRun())
            done.request_stop();
        if (event.stream != "assistant"_L1)
            return;
        const QString whole = event.data["text"_L1].toString();
        // `text` replaces what was gathered, `delta` is added to it: the deltas "pa" and "ss" give
        // "pass", and a later `text` of "fail" leaves just "fail".
        answer = whole.isEmpty() ? answer + event.data["delta"_L1].toString() : whole;
    };
    co_await bridge.streamEvents(started->runId, collect, done.get_token(), longestJudgement);
    co_return parseVerdictJSON(answer, u"grok-verify"_s);
}

// Unlike the bridge, this path always ends in a verdict, so `verify` has one to return.
QCoro::Task<Verdict> verifyViaChatCompletions(Exhibit exhibit, Effort effort, OrchestratorBrainScope::Snapshot brain,
                                              std::stop_token stop)
{
    const QString agent = u"brain-verify"_s;
    const ChatCompletionsClient::Request request{
        .messages = BrainMessages::opening(
            JudgePrompts::brainSystem.arg(effort.instructions), {},
            {.text = JudgePrompts::brainUser.arg(exhibit.request, exhibit.skill, exhibit.tools, exhibit.work)}),
        .temperature = 0.15,
        .maxTokens = effort.tokens,
        .timeout = effort.timeout,
        .brain = brain};
    const auto answer = co_await ChatCompletionsClient::chatBody(request, stop);
    if (!answer)
        co_return Verdict{
            .grade = Grade::Skip, .summary = "Verification unavailable: "_L1 + answer.error().sentence, .agent = agent};
    // A judge that answered, but unreadably, gives NeedsWork and not Skip: `merge` drops a Skip,
    // and the user would not learn that the check failed. The start of the raw answer becomes the
    // finding.
    co_return parseVerdictJSON(answer->content, agent)
        .value_or(Verdict{.grade = Grade::NeedsWork,
                          .summary = u"Verifier returned unparseable judgment — treat the work as unchecked."_s,
                          .findings = {Text::first(answer->content, 240)},
                          .agent = agent,
                          .checked = {u"parse"_s}});
}

// Expects lower case, which `parseVerdictJSON` sees to. An unknown or missing word counts as
// NeedsWork, so a pass has to be stated.
Grade gradeOf(const QString &word)
{
    if (Text::isAmong(word, {u"pass", u"ok", u"good"}))
        return Grade::Pass;
    if (Text::isAmong(word, {u"fail", u"failed", u"bad"}))
        return Grade::Fail;
    return word == "skip"_L1 ? Grade::Skip : Grade::NeedsWork;
}

// Entries that aren't strings are passed over without using up the limit. A value that isn't an
// array gives an empty list.
QStringList textsOf(const QJsonValue &list)
{
    QStringList texts;
    for (const QJsonValue &entry : list.toArray()) {
        if (entry.isString() && texts.size() < mostEntries)
            texts << entry.toString();
    }
    return texts;
}

} // namespace

QCoro::Task<Verdict> WorkVerifier::verify(Work work, std::stop_token stop, OrchestratorBrainScope::Snapshot brain)
{
    // The phrase matching runs in the background on a copy of the turn, so the calling thread
    // isn't held up.
    const Depth depth = co_await Background::ResultOf([work] { return blastRadius(work); });
    const Effort effort = effortFor(depth);
    // Only the reply is shortened; the request goes to the judge in full.
    const Exhibit exhibit{.request = work.userText,
                          .skill = work.skillId.value_or(u"orchestrator"_s),
                          .tools = work.tools.isEmpty() ? u"(none)"_s : work.tools.join(", "_L1),
                          .work = Text::first(work.reply, effort.replyCharacters)};

    std::optional<Verdict> verdict;
    if (depth != Depth::Light
        && BrillhavenSettings::verificationAgent() != BrillhavenSettings::VerificationAgent::Brain)
        verdict = co_await verifyViaGrok(exhibit, effort, stop);
    if (!verdict)
        verdict = co_await verifyViaChatCompletions(exhibit, effort, brain, stop);
    // Neither path sets the depth, so without this line each verdict would claim the default,
    // Standard.
    verdict->depth = depth;
    co_return *verdict;
}

std::optional<Verdict> WorkVerifier::parseVerdictJSON(const QString &text, const QString &agent)
{
    // A code fence or chatter around the object lies outside its braces.
    const qsizetype start = text.indexOf(u'{');
    const qsizetype end = text.lastIndexOf(u'}');
    // Also catches a "}" that comes before the first "{", for which the length below would be zero
    // or negative.
    if (start < 0 || end < start)
        return {};
    const QJsonValue object = Json::parse(text.sliced(start, end - start + 1).toUtf8());
    if (!object.isObject())
        return {};
    return Verdict{.grade = gradeOf(object["grade"_L1].toString().toLower()),
                   .summary = object["summary"_L1].toString(u"Verification complete."_s).trimmed(),
                   .findings = textsOf(object["findings"_L1]),
                   .agent = agent,
                   .checked = textsOf(object["checked"_L1])};
}
