/*
 * Turns the event stream of one sidecar run into what the user sees and into a single
 * SidecarResult. begin() registers the track and opens the card, then follow() reads the stream.
 * An event is first shown by handle() and then, while the run is active, searched for an outcome
 * by collect(). An outcome goes through finish() or interrupt() to answer(), which completes the
 * promise. Events that come later still reach the talk state and the activity list, but no longer
 * the cards or the result. begin() must come before follow(), because the answer's lines are built
 * from the track.
 */
#include "App/Delegation/Runs/SidecarRun.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using TrackStatus = SessionTrackRegistry::TrackStatus;

namespace {

const QString channel = u"sidecar agent"_s;
const QString cutOffText = u"Agent stream closed without a clean finish."_s;
const QString restingAnimation = u"idle_loop"_s;

/// The first of the keys that has a text.
std::optional<QString> textOf(const QJsonObject &data, std::initializer_list<QLatin1StringView> keys)
{
    // The order of the keys is their rank: with "status" before "phase", a status of "end" wins
    // over a phase of "start".
    for (const QLatin1StringView key : keys) {
        if (const auto text = Json::as<QString>(data[key]))
            return text;
    }
    return std::nullopt;
}

QString errorOf(const QJsonObject &data, const QString &otherwise)
{
    // toString() yields an empty string for a missing key or a value that is no string, so both
    // take the fallback.
    const QString error = data["error"_L1].toString();
    return error.isEmpty() ? otherwise : error;
}

/// "text" is the whole reply so far, "delta" what has been added.
QString grownReply(const QString &reply, const QJsonObject &data)
{
    // From "Hel", a text of "Hello" and a delta of "lo" both lead to "Hello". An event with
    // neither leaves the reply as it was.
    const auto whole = textOf(data, {"text"_L1});
    return whole ? *whole : reply + data["delta"_L1].toString();
}

} // namespace

SidecarRun::SidecarRun(AppState &app, const QString &runId) : m_app(app), m_id(runId), m_cards(app, runId)
{
    m_result.start();
}

SidecarRun::~SidecarRun()
{
    // A QPromise destroyed unfinished cancels its future, and a waiter would find no result in it.
    // The track and the promise are still alive in this body.
    if (isActive()) {
        m_result.addResult(SidecarResult{false, SessionTrackRegistry::narrateFailure(m_track, channel, cutOffText)});
        m_result.finish();
    }
}

void SidecarRun::begin(const QString &task, const QString &cwd, const std::optional<GitBranchReader::Head> &head)
{
    m_app.talk()->setExpressionEvent(u"lifecycle:start"_s);
    // The track comes first, because the lines below quote its code.
    m_track = SessionTrackRegistry::shared().registerOrchestrator(m_id, task, cwd);
    m_cards.begin(task, cwd, head);
    m_app.island()->open(IslandState::Opening::Progress);

    ActivityState &activity = *m_app.activity();
    const QString project = OrchestratorRunCards::projectWord(cwd);
    activity.pushActivity(ActivityKind::Lifecycle, "Track "_L1 + m_track.code(), project);
    activity.tellNews(SessionTrackRegistry::speakLine(m_track, u"Running"_s));
    activity.pushActivity(ActivityKind::Lifecycle,
                          "Agentic run "_L1 + m_track.code() + (cwd.isEmpty() ? QString() : " @ "_L1 + project),
                          Text::first(m_id, 8));
}

QCoro::Task<> SidecarRun::follow()
{
    // The token is copied into the coroutine and the callback, so it can be asked even after this
    // object is gone.
    const std::stop_token stop = m_life.token();
    const auto take = [this, stop](const AgentEventDTO &event) {
        // This has to precede any use of a member, since the object may have been destroyed in the
        // meantime.
        if (stop.stop_requested())
            return;
        handle(event);
        // Only the first outcome counts. Without this check, a second "end" would answer a promise
        // that is already finished.
        if (isActive())
            collect(event);
    };
    co_await m_app.delegation()->agent->streamEvents(m_id, take, m_stream.token());
    // The stream closed without reporting an outcome. The token is tested first, so that
    // isActive() does not read a destroyed object.
    if (!stop.stop_requested() && isActive())
        interrupt();
}

void SidecarRun::handle(const AgentEventDTO &event)
{
    if (event.stream == "lifecycle"_L1)
        showLifecycle(event.data);
    else if (event.stream == "tool"_L1)
        showTool(event.data);
    else if (event.stream == "assistant"_L1)
        showReply(event.data);
    else if (event.stream == "error"_L1)
        showError(event.data);
}

void SidecarRun::showLifecycle(const QJsonObject &data)
{
    TalkState &talk = *m_app.talk();
    const QString phase = data["phase"_L1].toString();
    if (const auto intern = textOf(data, {"intern"_L1}))
        talk.setActiveIntern(*intern);
    talk.setExpressionEvent("lifecycle:"_L1 + phase);

    // Phases other than the three below change only the expression event set above.
    const auto show = [&](AgentStatus status, const QString &animation, ActivityKind kind, const QString &title) {
        talk.setStatus(status);
        talk.setAvatarAnim(animation);
        m_app.activity()->pushActivity(kind, title);
    };
    if (phase == "start"_L1)
        show(AgentStatus::Thinking, restingAnimation, ActivityKind::Lifecycle, u"Agent started"_s);
    else if (phase == "end"_L1)
        show(AgentStatus::Done, u"celebrate"_s, ActivityKind::Lifecycle, u"Agent finished"_s);
    else if (phase == "error"_L1)
        show(AgentStatus::Error, restingAnimation, ActivityKind::Error, errorOf(data, u"Agent error"_s));
}

void SidecarRun::showTool(const QJsonObject &data)
{
    // An event that names no state counts as a start.
    const QString phase = textOf(data, {"status"_L1, "phase"_L1}).value_or(u"start"_s);
    const QString name = textOf(data, {"toolName"_L1, "name"_L1}).value_or(u"tool"_s);
    const QString preview = data["preview"_L1].toString();
    // The preview goes first, cut to 120 characters. Without one, the first of path, command and
    // query among the arguments is taken, and if there is none the detail stays empty.
    const std::optional<QString> detail = preview.isEmpty()
        ? textOf(data["args"_L1].toObject(), {"path"_L1, "command"_L1, "query"_L1})
        : Text::first(preview, 120);
    const bool hasEnded = phase == "end"_L1;

    TalkState &talk = *m_app.talk();
    talk.setExpressionEvent(hasEnded ? u"tool:end"_s : u"tool:start"_s);
    talk.setStatus(hasEnded ? AgentStatus::Thinking : AgentStatus::Tooling);
    talk.setAvatarAnim(restingAnimation);
    // A tool event that arrives after the outcome must not change the finished card.
    if (isActive())
        m_cards.noteTool(name, phase, detail);
    m_app.activity()->pushActivity(ActivityKind::Tool, (hasEnded ? u"Finished "_s : u"Using "_s) + name, detail);
}

void SidecarRun::showReply(const QJsonObject &data)
{
    TalkState &talk = *m_app.talk();
    // Set only on a change, so that a reply in many pieces does not set the same event again for
    // each piece.
    if (const QString speaking = u"assistant:delta"_s; talk.expressionEvent() != speaking)
        talk.setExpressionEvent(speaking);
    if (!textOf(data, {"text"_L1, "delta"_L1}))
        return;
    // This text grows apart from m_reply.text, which collect() extends by the same rule for the
    // result.
    talk.setReplyText(grownReply(talk.replyText(), data));
    // The card takes only whole texts; a delta alone would show it a fragment.
    if (const auto whole = textOf(data, {"text"_L1}); whole && isActive())
        m_cards.noteReply(*whole);
}

void SidecarRun::showError(const QJsonObject &data)
{
    TalkState &talk = *m_app.talk();
    talk.setExpressionEvent(u"error"_s);
    talk.setStatus(AgentStatus::Error);
    talk.setAvatarAnim(restingAnimation);
    m_app.activity()->pushActivity(ActivityKind::Error, errorOf(data, u"Error"_s));
}

void SidecarRun::collect(const AgentEventDTO &event)
{
    // The phase stays empty for other streams, so a tool event with the phase "end" does not end
    // the run.
    const QString phase = event.stream == "lifecycle"_L1 ? event.data["phase"_L1].toString() : QString();
    const QString unnamedError = u"Agent error"_s;
    const auto replyOr = [this](const QString &text) { return m_reply.text.isEmpty() ? text : m_reply.text; };

    if (event.stream == "assistant"_L1) {
        m_reply.text = grownReply(m_reply.text, event.data);
    } else if (event.stream == "error"_L1) {
        const QString error = errorOf(event.data, unnamedError);
        finish(error, error);
    } else if (phase == "error"_L1) {
        // The card names the error, while the answer prefers a reply over the unnamed one. With no
        // error text and "Half done" received, the card gets "Agent error" and the answer "Half
        // done".
        finish(errorOf(event.data, unnamedError), errorOf(event.data, replyOr(unnamedError)));
    } else if (phase == "end"_L1) {
        // An "end" that carries an error text counts as a failure.
        if (const QString error = errorOf(event.data, {}); !error.isEmpty())
            finish(error, error);
        else
            finish(std::nullopt, replyOr(u"Agent finished."_s));
    }
}

void SidecarRun::finish(const std::optional<QString> &error, const QString &text)
{
    m_cards.finish(error);
    answer(error ? TrackStatus::Error : TrackStatus::Done, text);
}

void SidecarRun::interrupt()
{
    // Text received so far is passed on in the answer, yet the outcome remains an error, as no end
    // was reported.
    const bool hasText = !m_reply.text.isEmpty();
    const QString reason = hasText ? u"Stream closed — last output saved; agent may still be finishing"_s
                                   : u"Stream closed before the agent reported done"_s;
    m_cards.interrupt(reason);
    m_app.activity()->pushActivity(ActivityKind::Error, u"Agent stream interrupted"_s, reason);
    m_app.activity()->tellNews(u"Agent interrupted — check card"_s);
    answer(TrackStatus::Error, hasText ? m_reply.text : cutOffText);
}

void SidecarRun::answer(TrackStatus outcome, const QString &text)
{
    // From here isActive() is false, which keeps collect(), follow() and the destructor from
    // answering again.
    m_reply.finished = true;
    // The registry gets 140 characters at most; the result below carries the text in full.
    SessionTrackRegistry::shared().mark(m_track.id, outcome, Text::first(text, 140));
    const bool isDone = outcome == TrackStatus::Done;
    const QString sent = SessionTrackRegistry::sentLine(m_track, channel);
    // lastWord is filled only for a run that is done, and stays empty on failure.
    m_result.addResult(
        isDone ? SidecarResult{true, SessionTrackRegistry::narrateDelegation(m_track, channel, sent, text), sent}
               : SidecarResult{false, SessionTrackRegistry::narrateFailure(m_track, channel, text)});
    m_result.finish();
}
