/*
 * Brings new lists in and publishes them. Routine refreshes, forced ones, the opening of the
 * island and the paging of the history all go through scan(), which numbers each scan so that a
 * late result can't replace a newer one. A result that still counts goes to applyLiveAndHistory,
 * which sets evidence, live ids and history state before publishSessions merges in the
 * orchestrator's runs. From there the cards reach the watcher and, if they changed, the track
 * registry and the continue stack. stop() outdates whatever is still under way.
 */
#include "App/Sessions/SessionsState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandHover.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionWatcher.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/UnlessItHangs.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandStore.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The status texts for paging spell this number out, so they have to change with it.
constexpr int historyPageSize = 5;
constexpr qint64 scanReuseMilliseconds = 4000;
constexpr qint64 finishedRunSeconds = 1200;

static QDateTime now()
{
    return Platform::current().clock->now();
}

/// In seconds; none unless the last scan was a live one, a moment ago.
static std::optional<double> ageOfReusableScan()
{
    const SessionDiscovery::ScanMetrics last = SessionDiscovery::shared().lastScanMetrics();
    const qint64 age = last.at.msecsTo(now());
    // A negative age means that the clock was set back. An age of 3999 ms still counts, 4000 ms
    // doesn't.
    if (last.scope != ScanScope::Live || age < 0 || age >= scanReuseMilliseconds)
        return std::nullopt;
    return double(age) / 1000;
}

QCoro::Task<bool> SessionsState::scan(Depth depth, int extra, std::stop_token stop)
{
    // Copied before the wait, so that it can be asked afterwards ahead of any member.
    const std::stop_token life = m_life.token();
    const quint64 number = ++m_latestScan;
    // The work gets copies of depth and extra and touches no member, so it doesn't depend on this
    // object.
    const auto listing = co_await UnlessItHangs([=] { return SessionListing::scan(depth, extra); }, stop);
    // If scans 5 and 6 are under way and 6 ends first, m_shownScan is 6 and 5 is dropped. If 5
    // ends first, both are shown in turn.
    if (listing && !life.stop_requested() && number >= m_shownScan) {
        m_shownScan = number;
        PerfSignposts::interval("sessions.apply", [&] { applyLiveAndHistory(*listing); });
    }
    // Tells whether the scan answered, not whether its result was shown.
    co_return listing.has_value();
}

void SessionsState::refreshSessions()
{
    // A scan started while a history page loads would have the higher number and, if it ended
    // first, the page would be dropped.
    if (m_isRefreshing || isLoadingSessionHistory())
        return;
    m_isRefreshing = true;
    const int extra = sessionHistoryExtraCount();
    // The extra count goes along so that history the user has loaded stays in the list. The flag
    // falls whether or not the scan answered.
    QCoro::connect(scan(extra > 0 ? Depth::FreshHistory : Depth::Usual, extra), this,
                   [this](bool) { m_isRefreshing = false; });
}

QCoro::Task<bool> SessionsState::refreshSessionsAndWait(Force force, std::stop_token stop)
{
    const int extra = sessionHistoryExtraCount();
    const Depth unforced = sessionHistoryExpanded() || extra > 0 ? Depth::FreshHistory : Depth::Usual;
    const Depth depth = force == Force::Yes ? Depth::Everything : unforced;
    // Only the usual depth may reuse a scan: force and loaded history need more than a live scan
    // gives, and an empty list has nothing to show.
    if (const auto age = ageOfReusableScan(); age && depth == Depth::Usual && !agentSessions().isEmpty()) {
        log(u"[SessionDiscovery] soft-hit age=%1s sessions=%2"_s.arg(*age, 0, 'f', 2).arg(agentSessions().size()));
        co_return true;
    }
    co_return co_await scan(depth, extra, stop);
}

void SessionsState::refreshSessionsOnIslandExpand()
{
    IslandState &island = *m_app.island();
    // Asked after the delay and again after a scan, as the island may have closed or been opened
    // anew by then.
    const auto isWanted = [&island, stop = island.expandSessionRefreshTask.renew()] {
        return !stop.stop_requested() && island.isExpanded();
    };
    const auto finish = [this, isWanted] {
        if (!isWanted())
            return;
        m_hotBriefCache->refreshIfStale(4s, u"island-expand");
        log(u"[SessionDiscovery] expand refresh sessions=%1"_s.arg(agentSessions().size()));
    };
    // Waits until the hover has settled before any refresh starts.
    Platform::current().clock->after(island.hover().settlingLeft(), this, [this, isWanted, finish] {
        if (!isWanted())
            return;
        // With no cards yet, the briefs have to wait for a full scan. Otherwise they are refreshed
        // at once for the cards at hand, while the new scan runs.
        if (agentSessions().isEmpty()) {
            QCoro::connect(scan(Depth::Everything, sessionHistoryExtraCount()), this, [finish](bool) { finish(); });
        } else {
            refreshSessions();
            finish();
        }
    });
}

void SessionsState::loadMoreSessionHistory()
{
    if (isLoadingSessionHistory())
        return;
    // From a closed history the count goes from 0 to 5, then to 10 while there is more. Once all
    // is shown, the next call sets it back to 0 and closes the history.
    const bool loadsMore = !sessionHistoryExpanded() || sessionHistoryHasMore();
    const int extra = loadsMore ? sessionHistoryExtraCount() + historyPageSize : 0;
    setSessionHistoryExtraCount(extra);
    setSessionHistoryExpanded(loadsMore);
    if (!loadsMore)
        setSessionHistoryHasMore(true);
    setIsLoadingSessionHistory(true);
    m_app.activity()->setStatusMessage(loadsMore ? u"Loading 5 more…"_s : u"Recent sessions"_s);

    // A scan under way was started with the former count. If the latest is 7, both counters become
    // 8, so 7 is dropped and the page's scan gets 9.
    outdateScans();
    QCoro::connect(scan(Depth::HistoryPage, extra), this, [this, loadsMore](bool) {
        setIsLoadingSessionHistory(false);
        if (loadsMore)
            reportHistoryPage();
    });
}

void SessionsState::reportHistoryPage()
{
    const auto count = std::ranges::count_if(agentSessions(), ContinueStackPolicy::isEligible);
    // The listing may have corrected the count, so less than 1 here means that it brought no older
    // sessions.
    if (sessionHistoryExtraCount() < 1) {
        m_app.activity()->setStatusMessage(u"No older sessions found"_s);
        setSessionHistoryExpanded(false);
    } else if (sessionHistoryHasMore()) {
        m_app.activity()->setStatusMessage(u"Showing %1 sessions · load more for next 5"_s.arg(count));
    } else {
        m_app.activity()->setStatusMessage(u"All known sessions loaded (%1)"_s.arg(count));
    }
    m_app.island()->open(IslandState::Opening::Result);
}

void SessionsState::stop()
{
    // Scans under way may run on, but their numbers are now below m_shownScan.
    outdateScans();
    m_continueStackPass.stop();
    m_watcher->stop();
    m_hotBriefCache->stop();
}

void SessionsState::applyLiveAndHistory(const SessionListing &listing)
{
    // Evidence and live ids come before publishSessions, because the ranking it starts asks
    // sessionIsLive.
    m_liveness = listing.evidence;
    m_watcher->setSighting(listing.sighting);
    // A change of either set draws every card anew. Once there is a continue stack, that names the primary sessions.
    if (listing.liveIDs != liveSessionIDs())
        setLiveSessionIDs(listing.liveIDs);
    if (continueStackOrderedIDs().isEmpty() && listing.primaryIDs != primarySessionIDs())
        setPrimarySessionIDs(listing.primaryIDs);
    setSessionHistoryExtraCount(listing.extraCount);
    setSessionHistoryHasMore(listing.hasMore);
    setSessionHistoryExpanded(listing.isExpanded);
    publishSessions(listing.cards);
}

void SessionsState::publishSessions(const QList<AgentSession> &discovered)
{
    QList<AgentSession> &runs = m_app.delegation()->orchestratorCards;
    // Removes from the delegation's own list, not from a copy. A busy run stays however old it is;
    // another one goes once its last activity is more than 20 minutes back.
    runs.removeIf([horizon = now().addSecs(-finishedRunSeconds)](const AgentSession &run) {
        return !run.isBusy() && run.lastActivity < horizon;
    });
    const QList<AgentSession> list = runs.isEmpty() ? discovered : SessionOrder::mergeSessionLists(discovered, runs);
    const bool hasChanged = list != agentSessions();
    if (hasChanged) {
        setAgentSessions(list);
        SessionTrackRegistry::shared().syncDiscovered(list);
    }
    SessionIslandStore::shared().saveParents(list);
    // The watcher gets unchanged lists too. Ranking starts git and perhaps a request, so it is
    // kept for changed ones.
    m_watcher->watch(list);
    if (hasChanged)
        refreshContinueStack(list);
}

bool SessionsState::sessionIsLive(const AgentSession &session) const
{
    // Run 42 makes the card "vessa:42" live and also the cards whose parent that is.
    if (const auto run = m_app.delegation()->activeOrchestratorRunId();
        run && session.parentSessionId.value_or(session.id) == "vessa:"_L1 + *run)
        return true;
    // A subordinate card shares its parent's life unless the app hosts it. The evidence from
    // terminal windows is asked last.
    return liveSessionIDs().contains(session.id)
        || (session.parentSessionId && !session.isHostedByApp() && liveSessionIDs().contains(*session.parentSessionId))
        || TerminalWindowLiveness::isLive(session, m_liveness);
}

bool SessionsState::sessionIsPrimary(const AgentSession &session) const
{
    // A subordinate card counts as primary along with its parent.
    return primarySessionIDs().contains(session.id)
        || (session.parentSessionId && primarySessionIDs().contains(*session.parentSessionId));
}
