/*
 * Brings a copy of the cards up to date from the agents' files and sets it beside the cards as
 * they were. The comparison shows whether the set of waiting sessions changed, and a separate
 * glance by the discovery adds what the cards can't show.
 */
#include "Sessions/Watching/LiveStatusProbe.h"

#include "Platform/Platform.h"
#include "Sessions/AgentActivityProbe.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Watching/SessionWatchService.h"

// Cards that fail this stay in the list with the status they had.
static bool isProbed(const AgentSession &card)
{
    return !card.isPersonaCard() && (!card.isSubagent() || card.isHostedByApp());
}

LiveStatusProbe LiveStatusProbe::take(const QList<AgentSession> &cards, const QDateTime &now)
{
    SessionDiscovery &discovery = SessionDiscovery::shared();
    QList<AgentSession> updated = cards;
    for (AgentSession &card : updated) {
        if (!isProbed(card))
            continue;
        // Where nothing can be inferred, the card keeps its status.
        card.status = AgentActivityProbe::inferredStatus(card, now, discovery.caches()).value_or(card.status);
        card.lastActivity = AgentActivityProbe::latestActivityDate(card);
    }
    LiveStatusProbe probe{.before = cards,
                          .after = SessionHostAppPolicy::rollupParents(updated, Platform::current().folders.home)};
    // Both sides use the same now, so a wait that merely ran out of time is missing from both and
    // is no change.
    probe.changesWhoWaits =
        SessionWatchService::waitingIDs(probe.after, now) != SessionWatchService::waitingIDs(cards, now);
    // Each tool says elsewhere that it waits, some in no transcript at all: only its scanner knows.
    const SessionDiscovery::Glance glance = discovery.glance();
    probe.sighting = Sighting::of(glance.cards, now);
    // Takes both signs: no agent seen at the glance and no card that is busy.
    probe.isQuiet = !glance.seesAgent && std::ranges::none_of(probe.after, &AgentSession::isBusy);
    return probe;
}
