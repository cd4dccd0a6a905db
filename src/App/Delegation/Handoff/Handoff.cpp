/*
 * Takes one order from a request to an agent and answers with an OrderResult wherever it ends.
 * prepare() resolves the target and composes the text, obstacleTo() checks the way while the order
 * waits, and send() branches into focusing a pane, stopping, starting a command line, showing a
 * window or delivering the text. paste() skips the resolving and types into a given agent. The
 * steps hand state on through m_work, m_text and m_mark. Delivery keys are claimed before an order
 * goes out and settled afterwards. The stop token is looked at again after awaits, since the user
 * may have stopped the order meanwhile.
 */
#include "App/Delegation/Handoff/Handoff.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Desktop/MacActionLog.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Continue/ContinueStackStore.h"
#include "Sessions/Focus/SessionFocus.h"
#include "Sessions/Hosts/HerdrHost.h"
#include "Sessions/Orders/AgentInterruption.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/AgentRoutingPolicy.h"
#include "Sessions/Orders/ContinueSessionPolicy.h"
#include "Sessions/Orders/DeliveryIdempotencyGuard.h"
#include "Sessions/Orders/OrderReceipt.h"
#include "Sessions/SessionResumePolicy.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/WorkOrder.h"
#include "Settings/BrainSettings.h"

#include <ranges>

using namespace Qt::StringLiterals;
using TrackStatus = SessionTrackRegistry::TrackStatus;

// Wall-clock time for the idempotency guard. The durations in the action log come from elapsed()
// of the same clock instead.
static QDateTime now()
{
    return Platform::current().clock->now();
}

/// The sidecar needs no installed agent: of all refusals only that of its brain counts.
static std::optional<AgentRoutingPolicy::RoutingError> sidecarRefusal()
{
    // Both checks that are asked per agent kind answer yes, so neither can be the ground of a
    // refusal here.
    const auto always = [](LiveAgentKind) { return true; };
    const auto passed = AgentRoutingPolicy::preflight(
        LiveAgentKind::Vaviru, {always, always, {}, Cases::rawValue(BrillhavenSettings::llmProvider()), true});
    // Turned round for the caller: a passed preflight becomes nullopt, and prepare() goes on.
    return passed ? std::nullopt : std::optional(passed.error());
}

// Keeps app and handoffs by reference without owning them, so both must stay alive until quit is
// requested.
Handoff::Handoff(AppState &app, Handoffs &handoffs, std::stop_token stop, std::stop_token quit,
                 std::optional<QString> question)
    : m_app(app),
      m_handoffs(handoffs),
      m_stop(std::move(stop)),
      m_quit(std::move(quit)),
      m_question(std::move(question)),
      m_tracks(SessionTrackRegistry::shared()),
      m_home(Platform::current().folders.home)
{
}

// The tests run in a fixed order, and the first that applies gives the answer. An error means that
// nothing was sent; a value still has to go through send().
QCoro::Task<Result<PreparedOrder, OrderResult>> Handoff::prepare(QString query, QString message, QString mode)
{
    co_await beginContinueSession(query, message, mode);
    if (m_stop.stop_requested())
        co_return stopped();
    // Looked up first, because a pane needs neither text nor mark: continueInHerdr() types
    // nothing. The order returned for it carries the work alone, and may lack a target.
    m_work.pane = HerdrHost::resolvedContinueTarget(m_work.target, m_work.sessions, m_work.haystack());
    if (m_work.pane)
        co_return PreparedOrder{.work = m_work};
    if (const auto refusal = m_work.wantSidecar ? sidecarRefusal() : std::nullopt)
        co_return OrderResult{AgentRoutingPolicy::failedResult(u"continue_session"_s, *refusal)};
    // A stop order never counts as fresh. If no agent matches it, it therefore ends in the choices
    // below and can't start an agent just to stop it.
    const bool isFresh = !m_work.isStop && ContinueSessionPolicy::continueNeedsFreshCLI(m_work);
    if (m_work.wantSidecar && m_work.message.trimmed().isEmpty())
        co_return OrderResult{report(Status::Failed, u"Live paste failed."_s), u"Message was empty — nothing sent."_s};
    // An old list matters only where an agent would be started or none was found. With a target
    // and no fresh start, the order goes on even while the scan hangs.
    if ((isFresh || !m_work.target) && !m_isListFresh)
        co_return scanHangsLine();
    if (!isFresh && !m_work.target)
        co_return continueMultiMatchLine();
    co_return ContinueSessionPolicy::composed(m_work);
}

// Nullopt means that nothing is known to stand in the way, or that the order is of a kind that
// can't be checked beforehand.
QCoro::Task<std::optional<OrderResult>> Handoff::obstacleTo()
{
    // What remains is an order to be typed into an agent that runs already. Each of the other
    // kinds takes a different branch in send().
    const bool isForRunning = m_work.target && !m_work.pane && !m_work.desiredCwd && !m_work.wantSidecar
        && !m_work.isStop && !m_work.openFolderOnly;
    if (!isForRunning)
        co_return std::nullopt;
    const auto obstacle = co_await SessionVoiceControl::obstacleTo(*m_work.target);
    if (m_stop.stop_requested())
        co_return stopped();
    // Nothing was typed, yet a track is registered, because the failed answer marks and narrates
    // one.
    if (obstacle)
        co_return continuePasteFailedLine(registerTrack(m_work.message, u"live paste"_s), *obstacle);
    // Only looks the keys up. They are claimed in finishContinueHandoff(), so an order that the
    // user turns down leaves no key taken.
    co_return repeated(ContinueSessionPolicy::deliveryKeys(m_work));
}

// Puts the order's own work, text and mark in place of what this object held. The pane is tested
// first, as such an order may have no target, and the stop before a fresh start.
QCoro::Task<OrderResult> Handoff::send(PreparedOrder order)
{
    m_work = order.work;
    m_text = order.text;
    m_mark = order.mark;
    if (m_stop.stop_requested())
        co_return stopped();
    if (m_work.pane)
        co_return co_await continueInHerdr();
    // The target is set here, since prepare() answers a stop order without one with an error.
    if (m_work.isStop)
        co_return co_await stopAgent(*m_work.target);
    if (ContinueSessionPolicy::continueNeedsFreshCLI(m_work)) {
        // The order may have waited for its yes since prepare(). Without this second look, a
        // second agent could be started in a folder that has got one by now.
        const auto opened = co_await openedMeanwhile();
        if (m_stop.stop_requested())
            co_return stopped();
        if (!opened)
            co_return co_await continueInFreshCLI();
        // From here on the found agent is the target, and the order goes on as one for a running
        // agent.
        m_work.adoptUnseen(*opened);
    }
    if (m_work.openFolderOnly)
        co_return co_await showAgent(*m_work.target);
    co_return co_await finishContinueHandoff();
}

QCoro::Task<std::optional<AgentSession>> Handoff::openedMeanwhile()
{
    // These cards date from prepare(), so an agent that was started while the order waited is not
    // among the pids.
    for (const AgentSession &card : m_work.sessions)
        m_formerPids << card.cliPidOrZero();
    const auto opened =
        co_await m_app.sessions()->waitForAgentSession(m_work.agentKind, *m_work.desiredCwd, {}, m_formerPids);
    // An order whose first recipient is marked as another one takes no agent found here, and
    // send() starts a fresh one. At least one recipient must be there.
    if (m_stop.stop_requested() || m_work.addressee.recipients[0].isAnother)
        co_return std::nullopt;
    if (!m_work.resumed)
        co_return opened;
    // To resume a session, an agent in the right folder is not enough. The find of the wait is
    // dropped, and a card counts only if it has a process and the same resume token.
    const QList<AgentSession> cards = m_app.sessions()->agentSessions();
    const auto same = std::ranges::find_if(cards, [this](const AgentSession &card) {
        return card.cliPid
            && SessionResumePolicy::resumeToken(card) == SessionResumePolicy::resumeToken(*m_work.resumed);
    });
    co_return same == cards.end() ? std::nullopt : std::optional(*same);
}

// Does by hand the part of prepare() that is needed: fresh list, target, mark and text. The text
// is not searched for a target, and no delivery key is claimed on this way.
QCoro::Task<OrderResult> Handoff::paste(QString text, std::optional<AgentSession> agent)
{
    // report() logs the time since this moment, and no beginContinueSession() has set it on this
    // way.
    m_work.started = Platform::current().clock->elapsed();
    m_isListFresh = co_await m_app.sessions()->refreshSessionsAndWait(Force::No, m_stop);
    if (m_stop.stop_requested())
        co_return stopped();
    m_work.sessions = m_app.sessions()->visibleAgentSessions();
    m_work.sessions.removeIf(SessionVoiceControl::hasEnded);
    if (!agent)
        co_return OrderResult{report(Status::Failed, u"No coding agent is running."_s)};
    // The caller's copy may be of an agent that has ended since, so it is looked up by id in the
    // list just read, and the card found there is used.
    const auto running = std::ranges::find(m_work.sessions, agent->id, &AgentSession::id);
    if (running == m_work.sessions.end())
        co_return OrderResult{
            report(Status::Failed, SessionIslandPrefs::shared().agentTitle(*agent) + " has ended."_L1)};
    m_work.adoptUnseen(*running);
    // The same mark goes into the text here and to continueInPlace() later, so it must be made
    // before the text and not renewed in between.
    m_mark = OrderReceipt::newMark();
    m_text = AgentReadinessPolicy::asPlainRequest(text, m_mark);
    co_return co_await finishLivePasteContinue(registerTrack(text, u"live paste"_s));
}

// Fills m_work for prepare(). After a stop it returns early with m_work unfilled, so the caller
// has to look at m_stop before it reads anything.
QCoro::Task<> Handoff::beginContinueSession(QString query, QString message, QString mode)
{
    const auto started = Platform::current().clock->elapsed();
    // A list that is some seconds old may lack an agent, or what it asks by now.
    m_isListFresh = co_await m_app.sessions()->refreshSessionsAndWait(Force::Yes, m_stop);
    if (m_stop.stop_requested())
        co_return;
    // The mode is searched for words, in any case and combination: "Force stop" sets both
    // forceDelivery and isStop, and an unknown word sets nothing.
    const QString modeWord = mode.toLower();
    ContinueSessionWork asked{.originalQuery = query,
                              .message = message,
                              .sessions = reachableSessions(),
                              .resolvedQuery = m_tracks.expandQuery(query),
                              .wantSidecar = modeWord.contains("sidecar"_L1),
                              .forceDelivery = modeWord.contains("force"_L1) ? Force::Yes : Force::No,
                              .isStop = modeWord.contains("stop"_L1),
                              .started = started};
    // The sessions above may include hidden ones, so the ids of the visible ones are noted apart.
    for (const AgentSession &card : m_app.sessions()->visibleAgentSessions())
        asked.visibleIds << card.id;
    // The last transcript stands in only if no question was given. A question that is there but
    // empty still counts, and leaves the voice empty.
    asked.voice = m_question.value_or(m_app.talk()->lastTranscript()).trimmed();
    // The lambda holds copies of the request, the stack's decision and the home path, so it reads
    // nothing of this object while it runs in the background.
    m_work = co_await Background::ResultOf([asked, stack = ContinueStackStore::shared().decision(), home = m_home] {
        return ContinueSessionPolicy::resolved(asked, stack, home);
    });
}

/// With hidden sessions whose agent runs: else an order for one would start a second agent in its folder.
QList<AgentSession> Handoff::reachableSessions() const
{
    const QList<AgentSession> visible = m_app.sessions()->visibleAgentSessions();
    QList<AgentSession> cards = m_app.sessions()->agentSessions();
    for (AgentSession &card : cards) { // the list's history is up to 90 seconds old
        if (card.cliPid && !Platform::current().processes->status(*card.cliPid))
            card.cliPid.reset();
    }
    // A card stays if it is visible or its process lives. A hidden card whose pid was reset above
    // goes; a visible one in the same state stays, without a pid.
    cards.removeIf([&](const AgentSession &card) {
        return !card.cliPid && std::ranges::find(visible, card.id, &AgentSession::id) == visible.end();
    });
    return cards;
}

// Brings the pane to the front and leaves the message untyped, which the answer says if there was
// one. No delivery key is claimed, so none has to be settled.
QCoro::Task<OrderResult> Handoff::continueInHerdr()
{
    const AgentSession pane = *m_work.pane;
    const MacActionResult focused = co_await HerdrHost::continueFocus(pane, m_work.sessions);
    // The focus has been tried by now, so its own result is the answer, and nothing more is logged
    // or opened.
    if (m_stop.stop_requested())
        co_return OrderResult{focused};
    // This result comes from HerdrHost and not from report(), so it has to be logged here.
    MacActionLog::emit(focused, (Platform::current().clock->elapsed() - m_work.started).count());
    const bool isFocused = focused.status == Status::Ok;
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Sessions);
    m_app.activity()->tellNews(isFocused ? u"Focused Herdr · "_s + pane.projectName : u"Herdr focus failed"_s);
    if (!isFocused || m_work.message.trimmed().isEmpty())
        co_return OrderResult{focused};
    co_return OrderResult{focused, u"The message was not typed: tell the user to enter it in that pane."_s};
}

// Tells the agent to stop, then reads the list anew, so that the next order is judged by what the
// agent does now.
QCoro::Task<OrderResult> Handoff::stopAgent(AgentSession agent)
{
    using enum AgentInterruption::Outcome;
    const QString name = SessionIslandPrefs::shared().agentTitle(agent);
    const auto [outcome, reason] = co_await AgentInterruption::stop(agent, m_stop);
    if (m_stop.stop_requested())
        co_return stopped();
    // A key whose effect can't be seen counts as done too, and the news says so. Whatever is not
    // named here, such as NoKey, takes the failed answer below.
    const bool isDone = outcome == Stopped || outcome == AtRest || outcome == Unseen;
    const QString news = outcome == Stopped ? name + u" has stopped."_s
        : outcome == AtRest                 ? name + u" was not working on anything."_s
        : outcome == Unseen ? name + u" got the key that stops it; it can't be seen from here whether it was at work."_s
        : outcome == NoKey  ? u"%1 could not be stopped: %2."_s.arg(name, reason)
                            : name + u" got the key that stops it, but works on."_s;
    m_app.activity()->pushActivity(isDone ? ActivityKind::Lifecycle : ActivityKind::Error,
                                   "Stop "_L1 + agent.sourceLabel(), news);
    m_app.activity()->setStatusMessage(news);
    // "No, take the other one": the order that follows is no answer to what the agent has just been refused.
    co_await m_app.sessions()->refreshSessionsAndWait(Force::Yes, m_stop);
    if (m_stop.stop_requested())
        co_return stopped();
    if (isDone)
        co_return done(report(Status::Ok, news), news);
    co_return OrderResult{
        report(Status::Failed, news, {}, u"Stop it in its own window"_s),
        u"DELEGATION_FAILED still-at-work\nSPEAK_NOW (mandatory): Tell the user that it works on, and "
        "why it was not stopped."_s,
        news};
}

// Shows the agent's window without typing. The user's keys are looked after on both sides of the
// focus change: a pause is awaited before it, and his place is given back if he typed on.
QCoro::Task<OrderResult> Handoff::showAgent(AgentSession agent)
{
    co_await KeyFocus::shared().pauseInTyping(m_stop);
    if (m_stop.stop_requested())
        co_return stopped();
    KeyFocus &keys = KeyFocus::shared();
    // Must be read before the focus moves, else it would name the agent's window as the user's
    // place.
    const KeyFocus::Place user = keys.place();
    const SessionVoiceControl::Focused focused = co_await SessionVoiceControl::focusOnScreen(agent);
    if (keys.hasGoneOn() && focused.window) { // the agent may be asking: his next letter would be an answer
        keys.returnTo(user);
        Platform::current().windows->raise(focused.window);
    }
    // Looked at only after the place was given back: a stop during the focus change must not leave
    // the user's keys in the agent's window.
    if (m_stop.stop_requested())
        co_return stopped();
    if (!focused.isShown)
        co_return OrderResult{report(Status::Failed, focused.line), focused.line, focused.line};
    const QString news = SessionIslandPrefs::shared().agentTitle(agent) + " is in front."_L1;
    m_app.activity()->setStatusMessage(news);
    co_return done(report(Status::Ok, news), news);
}

// Puts the claim and the settling of the keys around the delivery. The target must be set, by
// prepare() or by adopting an agent in send().
QCoro::Task<OrderResult> Handoff::finishContinueHandoff()
{
    const QStringList keys = ContinueSessionPolicy::deliveryKeys(m_work);
    // An agent that was started with this very order has it already. This key is only checked
    // against and not claimed, so it is kept apart from the others.
    QStringList startedWithIt;
    if (!m_work.openedFreshCLI && !m_work.wantSidecar)
        startedWithIt << ContinueSessionPolicy::freshStartKey(m_work, *m_work.target);
    if (const auto repeat = claim(keys, startedWithIt))
        co_return *repeat;

    OrderResult result;
    if (m_work.wantSidecar) {
        result = co_await continueViaSidecar(registerTrack(m_text, u"sidecar handoff"_s));
    } else {
        const QString detail = m_work.openedFreshCLI ? u"live paste after fresh CLI"_s : u"live paste"_s;
        result = co_await finishLivePasteContinue(registerTrack(m_text, detail));
    }
    // After quit the guard is left alone. After a stop, stopped() has settled the keys before, and
    // this repeats it with the same value of m_mayHaveArrived.
    if (!m_quit.stop_requested())
        settle(keys, m_mayHaveArrived);
    co_return result;
}

// Types m_text into the target and turns the delivery into an answer. Whatever can refuse or delay
// the order comes before continueInPlace(), while nothing has been typed yet.
QCoro::Task<OrderResult> Handoff::finishLivePasteContinue(Track track)
{
    if (const auto blocked = blockedContinueWithoutAccessibility(track))
        co_return *blocked;
    m_app.activity()->pushActivity(
        ActivityKind::Tool, u"Paste into live session"_s,
        u"%1 · %2: %3"_s.arg(targetLabel(u"session"), track.label, Text::first(WorkOrder::goalOf(m_text), 200)));
    log(u"[Orchestration] paste %1 (%2 chars)"_s.arg(track.code()).arg(Text::count(m_text)));

    // First the agent must be ready for input, then the user must pause, so that his letters and
    // the order don't mix. The pause comes last, as it would be over after a long wait for the
    // prompt.
    co_await SessionVoiceControl::awaitPrompt(*m_work.target, m_stop);
    if (!m_stop.stop_requested())
        co_await KeyFocus::shared().pauseInTyping(m_stop);
    if (m_stop.stop_requested())
        co_return stopped();
    const Delivery delivery = co_await SessionVoiceControl::continueInPlace(*m_work.target, m_text, m_mark, m_stop);
    // Kept before the stop is looked at, because stopped() passes it to settle(). An order that
    // was typed just before the stop would otherwise be settled as not submitted.
    m_mayHaveArrived = delivery.mayHaveArrived();
    if (m_stop.stop_requested())
        co_return stopped();
    co_await noteFrontmost();
    co_return m_stop.stop_requested() ? stopped() : finishContinuePasteOutcome(track, delivery);
}

// Hands the text to the sidecar with the target's folder. Nothing is typed into the target's
// window, so no pause or accessibility is needed.
QCoro::Task<OrderResult> Handoff::continueViaSidecar(Track track)
{
    m_app.activity()->pushActivity(ActivityKind::Tool, u"Continue via agentic sidecar"_s,
                                   u"%1 · %2"_s.arg(m_work.target->sourceLabel(), m_work.target->projectName));
    const SidecarResult result = co_await m_app.delegation()->dispatchAndWait(m_text, m_work.target->cwd);
    if (m_quit.stop_requested()) // a run goes on without the turn that began it
        co_return stopped();

    // Only a finished run counts as arrived. With a failed one, settle() reports the keys as not
    // submitted.
    m_mayHaveArrived = result.isDone;
    m_tracks.mark(track.id, result.isDone ? TrackStatus::Done : TrackStatus::Error, Text::first(result.narration, 120));
    if (!result.isDone) {
        co_return OrderResult{report(Status::Failed, u"Sidecar handoff failed."_s, {{u"mode"_s, u"sidecar"_s}}),
                              result.narration};
    }
    // Called for its log entry; the answer below carries an action of its own.
    report(Status::Ok, u"sidecar handoff (not live UI paste)"_s, {{u"mode"_s, u"sidecar"_s}});
    co_return OrderResult{.action = {.action = u"continue_session"_s, .detail = u"sidecar agent (not live UI)."_s},
                          .narration = result.narration,
                          .lastWord = result.lastWord};
}

/// When the user last said something: an order that was sent before that may be meant once more.
QDateTime Handoff::lastSaid() const
{
    // Searched from the newest line back, so the first user line found is the last one said. A
    // chat without any gives a null date.
    const auto newestFirst = m_app.chat()->orchestratorChat() | std::views::reverse;
    const auto line =
        std::ranges::find(newestFirst, OrchestratorChatMessage::Role::User, &OrchestratorChatMessage::role);
    return line == newestFirst.end() ? QDateTime() : line->at;
}

// Looks the keys up in turn and answers for the first that the guard refuses.
std::optional<OrderResult> Handoff::repeated(const QStringList &keys) const
{
    for (const QString &key : keys) {
        const auto reason = DeliveryIdempotencyGuard::shared().refusal(key, now(), lastSaid());
        // With force a reason is passed over and the next key is tried, so a forced order comes
        // out with nullopt.
        if (reason && m_work.forceDelivery == Force::No)
            return continueDuplicateSuppressedLine(key, *reason);
    }
    return std::nullopt;
}

// Looks at all keys, the extra ones included, before it begins any: a repeat found there is
// refused with nothing claimed. The extra keys are not begun.
std::optional<OrderResult> Handoff::claim(const QStringList &keys, const QStringList &alsoRefusedBy)
{
    if (const auto repeat = repeated(keys + alsoRefusedBy))
        return repeat;
    DeliveryIdempotencyGuard &guard = DeliveryIdempotencyGuard::shared();
    for (const QString &key : keys) {
        const auto begun =
            guard.begin(key, m_work.forceDelivery, now(), DeliveryIdempotencyGuard::duplicateWindow, lastSaid());
        if (begun.suppressed)
            return continueDuplicateSuppressedLine(key, *begun.suppressed);
        // Noted as soon as it is begun, so that stopped() can settle it if the order ends early.
        m_claimed << key;
    }
    return std::nullopt;
}

// Tells the guard for each key whether its order went out, and takes the key off m_claimed. A key
// that is no longer listed there is finished all the same.
void Handoff::settle(const QStringList &keys, bool submitted)
{
    for (const QString &key : keys) {
        DeliveryIdempotencyGuard::shared().finish(key, submitted, now());
        m_claimed.removeOne(key);
    }
}

Handoff::Track Handoff::registerTrack(const QString &task, const QString &detail)
{
    using Kind = SessionTrackRegistry::Kind;
    // Without a target, a bare session stands in with the wanted folder and, as project name, the
    // resolved query. Its id is empty, so the track gets no linked session.
    const AgentSession agent = m_work.target.value_or(AgentSession{
        .source = u"session"_s, .cwd = m_work.desiredCwd.value_or(QString()), .projectName = m_work.resolvedQuery});
    const Track track = m_tracks.registerHandoff(
        {.kind = m_work.wantSidecar ? Kind::Sidecar : Kind::LivePaste,
         .label = m_work.target ? SessionIslandPrefs::shared().displayTitle(agent) : agent.projectName,
         .source = agent.source,
         .linkedSessionId = agent.id.isEmpty() ? std::nullopt : std::optional(agent.id),
         .task = task,
         .cwd = agent.cwd,
         .detail = detail});
    // stopped() marks the track with this id. A later call replaces it, so only the newest track
    // is marked.
    m_trackId = track.id;
    return track;
}
