/*
 * Fills the sessions state with the stored island cards, newest first, and picks at most three of
 * them as primary. With nothing stored, the state stays untouched.
 */
#include "App/AppLifecycle.h"

#include "App/AppState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandStore.h"

using namespace Qt::StringLiterals;

constexpr qsizetype mostPrimaryCards = 3;

// Cards of subagents don't qualify, whether the source, a parent or the id gives them away, but
// they are still seeded.
static bool mayBePrimary(const AgentSession &card)
{
    return !card.source.contains("subagent"_L1) && !card.parentSessionId && !card.id.contains(":sub:"_L1)
        && !Text::isAmong(card.source, {u"vessa", u"vessa-sub"});
}

void AppLifecycle::seedIslandSessionsFromDisk()
{
    const QList<AgentSession> cards = SessionOrder::newestFirst(SessionIslandStore::shared().loadSeed());
    if (cards.isEmpty())
        return;
    QSet<QString> primary;
    for (const AgentSession &card : cards) {
        // The set counts distinct ids, so two cards with the same id take one of the three places.
        if (primary.size() < mostPrimaryCards && mayBePrimary(card))
            primary << card.id;
    }

    SessionsState &sessions = *m_app.sessions();
    sessions.setLiveSessionIDs({});
    sessions.setPrimarySessionIDs(primary);
    sessions.setAgentSessions(cards);
    sessions.setSessionHistoryHasMore(true);
    log(u"[SessionIsland] seeded %1 card(s) from disk"_s.arg(cards.size()));
    sessions.refreshContinueStack(cards);
}
