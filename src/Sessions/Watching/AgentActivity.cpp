/*
 * Condenses a list of cards into the hot ids among the visible ones and a signature over all of
 * them, so that two results can be compared instead of two lists.
 */
#include "Sessions/Watching/AgentActivity.h"

#include "Sessions/AgentActivityProbe.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto hotTime = 90s;

AgentActivity AgentActivity::of(const QList<AgentSession> &sessions, const QDateTime &now)
{
    const auto hotIDs = [&](const QList<AgentSession> &cards) {
        return AgentActivityProbe::activeAgentIDs(cards, now, hotTime, SessionDiscovery::shared().caches());
    };
    QStringList busy;
    for (const AgentSession &card : sessions) {
        if (card.isBusy() && !card.isSubagent())
            busy << card.id + u':' + card.statusText();
    }
    // Sorted, so that a mere change in the order of the cards leaves the signature equal.
    busy.sort();
    const SessionIslandPrefs::Snapshot prefs = SessionIslandPrefs::shared().snapshot();
    // Hidden sessions are left out of the ids but count in the signature, which reads like
    // "hot=2#a:…|b:…" for the busy cards a and b.
    return {hotIDs(SessionIslandPrefsPolicy::visibleSessions(sessions, prefs.hiddenIds, prefs.hiddenProjects)),
            u"hot=%1#"_s.arg(hotIDs(sessions).size()) + busy.join(u'|')};
}
