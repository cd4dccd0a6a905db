/*
 * Builds the list in two steps: `scan` gathers the live cards, the history, the window evidence
 * and the time, and `merge` works on what it is given. There the live cards are widened by open
 * windows, folded by host app, joined with a page of history, then filtered and sorted. The set of
 * live ids grows and shrinks along the way, and decides which live cards remain.
 */
#include "Sessions/SessionListing.h"

#include "Perf/PerfJourney.h"
#include "Platform/Platform.h"
#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandStore.h"

using Depth = SessionListing::Depth;

static QList<AgentSession> scanLive(Depth depth)
{
    return PerfSignposts::interval("sessions.scan", [depth] {
        return SessionDiscovery::shared().scan(ScanScope::Live, depth == Depth::Everything ? Force::Yes : Force::No);
    });
}

static QList<AgentSession> scanHistory(Depth depth)
{
    // This goes past the store, so the scan for one page does not replace the history that the
    // store keeps.
    if (depth == Depth::HistoryPage)
        return SessionDiscovery::shared().scan(ScanScope::Lookup);
    return SessionIslandStore::shared().cachedLookupScan(depth == Depth::Usual ? Force::No : Force::Yes);
}

/// The history is up to 90 seconds old. A session that was taken up again since has a new card.
static void removeResumed(QList<AgentSession> &lookup, const QList<AgentSession> &live)
{
    QHash<QString, QString> idByTranscript;
    for (const AgentSession &card : live) {
        // Only a live card with a process and a transcript can show that a session was taken up
        // again.
        if (card.cliPid && card.transcriptPath)
            idByTranscript.insert(*card.transcriptPath, card.id);
    }
    lookup.removeIf([&](const AgentSession &card) {
        // The card's own id is the default, so a transcript without a live card keeps its history
        // card. If the history has "claude:a" and a live card "claude:b" has the same transcript,
        // "claude:a" goes. Cards with equal ids stay, because the merge joins them.
        return idByTranscript.value(card.transcriptPathText(), card.id) != card.id && !card.isSubagent();
    });
}

SessionListing SessionListing::scan(Depth depth, int extraCount)
{
    const Platform &platform = Platform::current();
    const QString &home = platform.folders.home;
    // Taken before the scan: what happens during the scan is still news to the next glance.
    const Sighting sighting = Sighting::of(SessionDiscovery::shared().glance().cards, platform.clock->now());
    QList<AgentSession> live = scanLive(depth);
    QList<AgentSession> lookup = scanHistory(depth);
    removeResumed(lookup, live);
    // Both lists go in together, after the resumed cards are gone, so that names are compared
    // across live and past sessions.
    ProjectNames::tellApart({&live, &lookup});
    SessionListing listing = merge(live, lookup, extraCount,
                                   TerminalWindowLiveness::Evidence::gather(live + lookup, *platform.processes, home),
                                   SessionHostAppPolicy::readHouse(home), platform.clock->now());
    listing.sighting = sighting;
    return listing;
}

SessionListing SessionListing::merge(const QList<AgentSession> &live, const QList<AgentSession> &lookup, int extraCount,
                                     const TerminalWindowLiveness::Evidence &evidence,
                                     const SessionHostAppPolicy::House &house, const QDateTime &now)
{
    const QList<AgentSession> promoted = TerminalWindowLiveness::promoteOpenWindowSessions(live, lookup, evidence);
    QList<AgentSession> foldedLive = SessionHostAppPolicy::fold(promoted, house);
    const QList<AgentSession> foldedLookup = SessionHostAppPolicy::fold(lookup, house);
    const SessionHistoryPolicy::Snapshot history = PerfJourney::measure(PerfJourney::ID::SessionListPublish, [&] {
        return SessionHistoryPolicy::merge(foldedLive, foldedLookup, extraCount, now, house.home);
    });

    // A live card that the history policy left out is dropped here unless a window vouches for it;
    // otherwise the merge below would bring it back.
    QSet<QString> liveIDs = history.liveIDs + TerminalWindowLiveness::liveIDs(promoted + lookup, evidence);
    foldedLive.removeIf([&](const AgentSession &card) { return !liveIDs.contains(card.id); });
    // The live cards come second, so their copy replaces that of the history.
    const QList<AgentSession> cards =
        SessionHostAppPolicy::rollupParents(SessionOrder::mergeSessionLists(history.cards, foldedLive), house.home);
    for (const AgentSession &card : cards) { // listed for a while as if it ran, but a click resumes it
        // Only the id goes; the card stays in the list.
        if (SessionVoiceControl::hasEnded(card))
            liveIDs.remove(card.id);
    }
    // `sighting` keeps its default here, and `scan` fills it in.
    return {.cards = SessionOrder::newestFirstThenById(CardWorthinessPolicy::filterIslandWorthy(cards, house.home)),
            .liveIDs = liveIDs,
            .primaryIDs = history.primaryIDs,
            .extraCount = history.shownExtraCount,
            .hasMore = history.hasMore,
            .isExpanded = history.expanded,
            .evidence = evidence};
}
