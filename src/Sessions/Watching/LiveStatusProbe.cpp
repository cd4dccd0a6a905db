#include "Sessions/Watching/LiveStatusProbe.h"

#include "Platform/Platform.h"
#include "Sessions/AgentActivityProbe.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Watching/SessionWatchService.h"

using namespace Qt::StringLiterals;

static bool isProbed(const AgentSession &card)
{
    return !card.isPersonaCard() && (!card.isSubagent() || card.parentSessionIdText().startsWith("app:"_L1));
}

/// So that no row moves.
static QList<AgentSession> inOrderOf(const QList<AgentSession> &before, QList<AgentSession> cards)
{
    QList<AgentSession> ordered;
    for (const AgentSession &old : before) {
        if (const auto card = std::ranges::find(cards, old.id, &AgentSession::id); card != cards.end())
            ordered << cards.takeAt(card - cards.begin());
    }
    return ordered + cards;
}

LiveStatusProbe LiveStatusProbe::take(const QList<AgentSession> &cards, Waits waits, const QDateTime &now)
{
    SessionDiscovery &discovery = SessionDiscovery::shared();
    QList<AgentSession> updated = cards;
    for (AgentSession &card : updated) {
        if (!isProbed(card))
            continue;
        card.status = AgentActivityProbe::inferredStatus(card, now, discovery.caches()).value_or(card.status);
        card.lastActivity = AgentActivityProbe::latestActivityDate(card);
    }
    LiveStatusProbe probe{
        .before = cards,
        .after = inOrderOf(cards, SessionHostAppPolicy::rollupParents(updated, Platform::current().folders.home))};
    probe.changesWhoWaits =
        SessionWatchService::waitingIDs(probe.after, now) != SessionWatchService::waitingIDs(cards, now);
    // Each tool says elsewhere that it waits, some in no transcript at all: only its scanner knows.
    if (waits == Waits::LookFor)
        probe.waitingIDs = SessionWatchService::waitingIDs(discovery.glance(), now);
    return probe;
}
