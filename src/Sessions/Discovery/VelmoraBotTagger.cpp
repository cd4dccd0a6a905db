/*
 * Finds out from the parentage of processes which cards belong to Velmora Bot, and writes its
 * bundle id into them. A call looks up the installed application if the last lookup is too old,
 * records the ancestors of all cards in one go, and then asks that record about each card. The
 * lookup and the retained findings outlive a call, so one lock covers the whole of it.
 */
#include "Sessions/Discovery/VelmoraBotTagger.h"

#include "Platform/Facilities/Applications.h"
#include "Sessions/Discovery/ScanContext.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace VelmoraBotOwnershipPolicy;

namespace {

// Roots and executables both pass through here, so that a link on one side does not spoil the
// comparison of paths. A path that cannot be resolved is kept as it is.
QString withoutLinks(const QString &path)
{
    const QString resolved = QFileInfo(path).canonicalFilePath();
    return resolved.isEmpty() ? path : resolved;
}

/// The processes of the cards and their ancestors, as far as one scan needs them.
class Ancestry
{
public:
    // Keeps a reference to the scan, which must outlive this object. The walks for all cards come
    // first, since owners are looked up in the finished map.
    Ancestry(const QList<AgentSession> &cards, QStringList bundleRoots, const ScanContext &scan)
        : m_scan(scan), m_bundleRoots(std::move(bundleRoots))
    {
        // Without an installation no process is looked at, and the map stays empty.
        if (m_bundleRoots.isEmpty())
            return;
        const QString home = withoutLinks(scan.home);
        m_dataRoots = {home + "/.velmora"_L1, home + "/.cursor/sand"_L1};
        for (const AgentSession &card : cards)
            walkUpFrom(card.cliPidOrZero());

        // Reading takes time, in which a pid may pass to another process. Both ends of each owned
        // chain are therefore read again. They are gathered first, as removing one at once would
        // change the answers for the cards still to come.
        QSet<int> owned;
        for (const AgentSession &card : cards) {
            if (const auto owner = ownerOf(card.cliPidOrZero()))
                owned << *card.cliPid << *owner;
        }
        for (const int pid : std::as_const(owned))
            forgetIfReplaced(pid);
    }

    std::optional<int> ownerOf(int pid) const { return ownerRoot(pid, m_processes, m_bundleRoots, m_dataRoots); }
    bool isApplicationItself(int pid) const { return liesUnder(m_processes.value(pid).executablePath, m_bundleRoots); }
    bool isComplete(int pid) const { return inspectionComplete(pid, m_processes); }

private:
    void walkUpFrom(int pid)
    {
        // Cards with common ancestors share one walk: the second stops where the first has been,
        // and the map already holds the rest. The limit of 256 is for all cards together, not for
        // each.
        for (int step = 0; step < longestWalk && pid > 1 && m_visited.size() < 256; ++step) {
            if (m_visited.contains(pid) || !m_scan.table.pids.contains(pid))
                return;
            m_visited << pid;
            const auto status = m_scan.processes.status(pid);
            const QString path = withoutLinks(m_scan.processes.executable(pid));
            if (!status || status->isZombie || path.isEmpty())
                return;
            m_processes.insert(pid, {status->parent, path, status->startTicks});
            // The walk ends at the first process of the application or its data folders. It is
            // entered before this test, so that it can be found as an owner.
            if (liesUnder(path, m_bundleRoots + m_dataRoots))
                return;
            pid = status->parent;
        }
    }

    void forgetIfReplaced(int pid)
    {
        const Process seen = m_processes.value(pid);
        const auto status = m_scan.processes.status(pid);
        // The same pid with other start ticks is another process, and with another parent the
        // recorded chain no longer holds.
        if (!status || status->isZombie || status->startTicks != seen.startTicks || status->parent != seen.parentPID)
            m_processes.remove(pid);
    }

    const ScanContext &m_scan;
    QStringList m_bundleRoots, m_dataRoots;
    ProcessMap m_processes;
    QSet<int> m_visited;
};

} // namespace

void VelmoraBotTagger::refreshBundleRoots(const ScanContext &scan)
{
    // The absolute value matters when the clock is set back: an hour in the future is no recent
    // finding, and the lookup is repeated.
    if (m_bundleRootsFoundAt && std::chrono::abs(scan.age(*m_bundleRootsFoundAt)) < 60s)
        return;
    const QString place = scan.applications.installed(AgentSession::velmoraBotBundleID.toString());
    // That nothing is installed is remembered for the minute as well.
    m_bundleRoots = place.isEmpty() ? QStringList() : QStringList{withoutLinks(place)};
    m_bundleRootsFoundAt = scan.now;
}

QList<AgentSession> VelmoraBotTagger::tagVelmoraBotOwnership(QList<AgentSession> cards, const ScanContext &scan)
{
    const std::lock_guard lock(m_guard);
    refreshBundleRoots(scan);
    const Ancestry ancestry(cards, m_bundleRoots, scan);
    for (AgentSession &card : cards) {
        const int pid = card.cliPidOrZero();
        const bool isOwned = ancestry.ownerOf(pid).has_value();
        // A host that is already known stays, and the application's own process is not marked as
        // its child.
        if (isOwned && !card.hostAppBundleID && !ancestry.isApplicationItself(pid))
            card.hostAppBundleID = AgentSession::velmoraBotBundleID.toString();
        // Judged after the line above: an owned process whose card names another host is not
        // verified.
        const Retention::Finding finding{.liveVerified =
                                             isOwned && card.hostAppBundleID == AgentSession::velmoraBotBundleID,
                                         .inspectionComplete = ancestry.isComplete(pid)};
        card = m_retention.apply(card, finding, scan.now);
    }
    // Comes after the loop, when the whole list carries its tags.
    return includingLinkedChildren(std::move(cards));
}
