/*
 * Decides which sessions belong to Velmora Bot, from three kinds of evidence. A walk up the
 * process tree finds an ancestor that runs from one of the application's folders, links between
 * cards pass ownership on to child sessions, and Retention remembers a verified session for a time
 * after its process is gone.
 */
#include "Sessions/Hosts/VelmoraBotOwnershipPolicy.h"

#include "Platform/Storage/Paths.h"

#include <QSet>

using namespace Qt::StringLiterals;

// Relative paths and roots are refused, and so is the root "/", which would contain every program.
bool VelmoraBotOwnershipPolicy::liesUnder(const QString &path, const QStringList &roots)
{
    return path.startsWith(u'/') && std::ranges::any_of(roots, [&](const QString &root) {
               const QString folder = Paths::standardized(root, {});
               return root.startsWith(u'/') && folder != "/"_L1
                   && Paths::isWithin(Paths::standardized(path, {}), folder);
           });
}

std::optional<int> VelmoraBotOwnershipPolicy::ownerRoot(int pid, const ProcessMap &processes,
                                                        const QStringList &verifiedBundleRoots,
                                                        const QStringList &ownedDataRoots)
{
    if (verifiedBundleRoots.isEmpty())
        return {};
    quint64 childStart = std::numeric_limits<quint64>::max();
    for (int step = 0; step < longestWalk && pid > 1; ++step) {
        const auto process = processes.constFind(pid);
        // A parent cannot be younger than its child. If the child started at tick 900 and the
        // process now under the parent's id at 950, the chain is broken and nothing above it
        // counts.
        if (process == processes.cend() || process->startTicks > childStart) // the id has gone to another process
            return {};
        if (liesUnder(process->executablePath, verifiedBundleRoots + ownedDataRoots))
            return pid;
        childStart = process->startTicks;
        pid = process->parentPID;
    }
    return {};
}

// True only if the walk reaches id 1 or below. With 500 → 400 → 1 it does; if 400 is not in the
// map, or the chain is longer than the limit, it is false.
bool VelmoraBotOwnershipPolicy::inspectionComplete(int pid, const ProcessMap &processes)
{
    for (int step = 0; step < longestWalk && pid > 1 && processes.contains(pid); ++step)
        pid = processes.value(pid).parentPID;
    return pid <= 1;
}

QList<AgentSession> VelmoraBotOwnershipPolicy::includingLinkedChildren(QList<AgentSession> cards)
{
    QSet<QString> owned;
    for (const AgentSession &card : std::as_const(cards)) {
        if (card.hostAppBundleID == AgentSession::velmoraBotBundleID)
            owned << card.id;
    }
    // Repeats until a pass adds nothing, because a child may stand before its parent. For C (child
    // of B), B (child of A) and an owned A, the first pass takes B, the second C, and the third
    // ends it. With no owned card the loop does not start.
    for (qsizetype pass = 0, known = 0; pass < 32 && owned.size() > known; ++pass) {
        known = owned.size();
        for (AgentSession &card : cards) {
            if (!card.hostAppBundleID && !card.isPersonaCard() && card.parentSessionId
                && owned.contains(*card.parentSessionId)) {
                card.hostAppBundleID = AgentSession::velmoraBotBundleID.toString();
                owned << card.id;
            }
        }
    }
    return cards;
}

AgentSession VelmoraBotOwnershipPolicy::Retention::apply(AgentSession card, Finding finding, const QDateTime &now)
{
    // Sightings last 20 minutes. Those from the future, left behind when the clock is set back, go
    // as well, as they would otherwise last too long.
    std::erase_if(m_observed,
                  [&](const auto &entry) { return entry.second > now || entry.second.secsTo(now) >= 1200; });
    const Key key{card.id, card.source, card.cwd};
    if (finding.liveVerified) {
        m_observed[key] = now;
        // Holds at most 256 entries by dropping the one seen longest ago.
        if (m_observed.size() > 256)
            m_observed.erase(std::ranges::min_element(m_observed, {}, [](const auto &entry) { return entry.second; }));
    } else if (card.cliPid && finding.inspectionComplete) {
        // A live process whose ancestors are all known and which was not verified disproves the
        // earlier sighting. An incomplete walk proves nothing, so the entry stays.
        m_observed.erase(key);
    }
    // Only cards without a process and without a host profit from the memory.
    if (!card.hostAppBundleID && !card.cliPid && m_observed.contains(key))
        card.hostAppBundleID = AgentSession::velmoraBotBundleID.toString();
    return card;
}
