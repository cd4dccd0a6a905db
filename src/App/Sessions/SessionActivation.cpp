/*
 * Turns a click on a session card into a visible outcome: a window brought forward, a run
 * presented, or a saved session opened again. The card is offered to special handlers in turn, and
 * what they decline goes to a coroutine that looks for a live process and then raises its window
 * or reopens the session. The click does not wait for these coroutines, so they take a stop token
 * before their first wait and check it before they use members again. Outcomes are told through
 * the two report methods.
 */
#include "App/Sessions/SessionActivation.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Processes.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Focus/SessionFocus.h"
#include "Sessions/Focus/SessionPresence.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using SessionVoiceControl::Focused;

/// A sub-agent works in the window of its parent.
static AgentSession cardWithWindow(const AgentSession &card, const QList<AgentSession> &cards)
{
    // The parent stands in only if the card has no process of its own, no app hosts it, and the
    // parent is listed with a process. Otherwise the card comes back as it was. The comparison
    // with end() must stay ahead of the dereference.
    const auto parent = std::ranges::find(cards, card.parentSessionId, &AgentSession::id);
    return !card.cliPid && !card.isHostedByApp() && parent != cards.end() && parent->cliPid ? *parent : card;
}

void SessionActivation::activateSessionCard(const AgentSession &card)
{
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForPress);
    showSessionList();
    m_app.sessions()->setAgentWaitFocusSessionId({}); // the mark that a notification has left on a card
    // The chain stops at the first handler that returns true, so a card that fits several is
    // handled once, by the earliest. Only a card that all three decline reaches the search for a
    // process.
    if (!focusHerdrIfNeeded(card) && !focusHostAppParentIfNeeded(card) && !focusOrchestratorIfNeeded(card))
        raiseOrReopenSession(cardWithWindow(card, m_app.sessions()->agentSessions()));
}

void SessionActivation::showSessionList() const
{
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Sessions);
}

void SessionActivation::report(const QString &status, const QString &activity, const QString &detail) const
{
    m_app.activity()->setStatusMessage(status);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, activity, detail);
}

// The status doubles as the title of the activity and as the text of the signal, so all three
// places show the same words.
void SessionActivation::reportFailure(const QString &status, const QString &detail) const
{
    report(status, status, detail);
    Q_EMIT m_app.sessions()->sessionActivationFailed(status);
}

// Returns true for a host app card even if there is nothing to open or the opening fails.
// Otherwise the caller would go on to look for a terminal of a card that has none to raise.
bool SessionActivation::focusHostAppParentIfNeeded(const AgentSession &card)
{
    if (!card.isHostAppCard())
        return false;
    const std::optional<QUrl> url = SessionHostAppPolicy::focusURL(card);
    // Without a URL the click still counts as handled, but it only shows the project's name and
    // adds no activity.
    if (!url) {
        m_app.activity()->setStatusMessage(card.projectName);
        return true;
    }
    const QString activity = "Open "_L1 + card.projectName;
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForPress);
    if (Platform::current().opener->open(*url))
        report(u"Opening %1…"_s.arg(card.projectName), activity, url->toString());
    else
        reportFailure("Couldn't open "_L1 + card.projectName, url->toString());
    return true;
}

bool SessionActivation::focusOrchestratorIfNeeded(const AgentSession &card)
{
    if (!card.isPersonaCard())
        return false;
    // For "vessa:run7:sub:2" the first six characters go, leaving "run7:sub:2", and the part
    // before ":sub:" gives the run "run7". A key without ":sub:" is taken whole. A key that begins
    // with "hand:" presents no run, yet the status below is still reported.
    const QString key = card.id.startsWith("vessa:"_L1) ? card.id.sliced(6) : card.id;
    if (const QString runId = key.section(u":sub:"_s, 0, 0); !runId.isEmpty() && !key.startsWith("hand:"_L1))
        m_app.delegation()->presentOrchestratorRun(runId);

    const QString name = VessaPersonality::currentName();
    report(name + (card.isBusy() ? u" still working · "_s : u" · "_s) + card.projectName,
           name + (card.isBusy() ? " still working"_L1 : " run"_L1),
           card.recentMessages.isEmpty() ? card.projectName : Text::first(card.recentMessages.constLast().text, 120));
    focusLinkedOrchestratorSessionIfPresent(card);
    return true;
}

// The card is taken by value because the caller does not wait: its reference may be gone when the
// coroutine resumes. A card with neither a process nor a transcript has nothing to focus and ends
// here.
QCoro::Task<> SessionActivation::focusLinkedOrchestratorSessionIfPresent(AgentSession card)
{
    if (!card.cliPid && card.transcriptPathText().isEmpty())
        co_return;
    const std::stop_token stop = m_life.token();
    const Focused focused = co_await SessionVoiceControl::focusOnScreen(card);
    if (!stop.stop_requested())
        m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Focused linked session"_s, focused.line);
}

/// Claude Code runs some sessions without a window. Told to resume such a session, it shows it in the new terminal.
static bool isInBackground(const AgentSession &card)
{
    // The mark is in the arguments of the parent process, not of the agent itself. If the process
    // is gone or the arguments can't be read, the answer is false and the session is treated as
    // one with a window.
    const Processes &processes = *Platform::current().processes;
    const auto status = processes.status(card.cliPidOrZero());
    return status && processes.arguments(status->parent).value_or(QStringList()).contains("--bg-pty-host"_L1);
}

QCoro::Task<> SessionActivation::raiseOrReopenSession(AgentSession card)
{
    const std::stop_token stop = m_life.token();
    const SessionPresence presence = co_await Background::ResultOf(
        [card, cards = m_app.sessions()->agentSessions()] { return SessionPresence::of(card, cards); });
    if (stop.stop_requested())
        co_return;
    // Stored before the routes part, so the scan is kept whether the session is raised or
    // reopened.
    m_app.sessions()->setCachedTerminalWindowScan(presence.scan);
    // A live session in the background falls through to reopening, as it has no window to raise.
    if (presence.isLive() && !isInBackground(card))
        co_return co_await raiseExistingSession(card, presence.word());

    // A double click would set two agents to work on one session.
    if (m_reopeningIDs.contains(card.id))
        co_return;
    // No wait lies between the test and this line, so of two clicks that both scanned, one gets
    // through. The id stays until the reopening has ended, with its own waits included.
    m_reopeningIDs << card.id;
    co_await reopenSavedSession(card);
    if (!stop.stop_requested())
        m_reopeningIDs.remove(card.id);
}

QCoro::Task<> SessionActivation::raiseExistingSession(AgentSession card, QString liveness)
{
    const std::stop_token stop = m_life.token();
    const QString name = card.sourceLabel() + u" · "_s + SessionIslandPrefs::shared().displayTitle(card);
    report(u"Focusing %1…"_s.arg(name), u"Focus session"_s,
           u"%1 %2 · %3"_s.arg(card.sourceLabel(), card.projectName, liveness));
    const bool isThread = T3CodeDiscovery::isThread(card);
    Focused focused = co_await SessionVoiceControl::focusOnScreen(card);
    // One more try after 80 ms if the window was not shown. Threads get a single try.
    if (!stop.stop_requested() && !isThread && !focused.isShown) {
        co_await Platform::current().clock->sleep(80ms, stop);
        if (!stop.stop_requested())
            focused = co_await SessionVoiceControl::focusOnScreen(card);
    }
    // Covers a stop during either focusing or the sleep between them.
    if (stop.stop_requested())
        co_return;

    if (focused.isShown)
        report("Focused "_L1 + name, u"Focused on screen"_s, focused.line);
    else if (isThread)
        reportFailure(focused.line, u"Couldn't focus thread"_s);
    else
        reportFailure(focused.window && !focused.isInFront ? u"Couldn't raise window — try clicking the card again"_s
                                                           : focused.line,
                      focused.line);
}
