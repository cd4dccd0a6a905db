/*
 * Saves the island's cards for the next launch, and holds the last lookup scan in memory for a
 * while. Saving runs on the background writer, which leaves the disk alone if neither the cards
 * nor the file have changed since the last save. Loading flushes that writer first, so it sees
 * what was submitted before. The scan has a lock of its own and has nothing to do with the file.
 */
#include "Sessions/Stores/SessionIslandStore.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/IslandSnapshotDTO.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr qsizetype mostSavedCards = 24;
static constexpr std::chrono::milliseconds lookupLifetime = 90s;

static IslandSnapshotDTO snapshotOf(QList<AgentSession> cards, const QDateTime &now, const QString &home)
{
    // Filtering comes before the cut, so subagents, persona cards and unworthy cards take none of
    // the 24 places.
    cards.removeIf([&](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || !CardWorthinessPolicy::isIslandCardWorthy(card, home);
    });
    IslandSnapshotDTO snapshot{.savedAt = now};
    for (const AgentSession &card : SessionOrder::newestFirst(std::move(cards)).mid(0, mostSavedCards))
        snapshot.sessions << PersistedSessionDTO::of(card);
    return snapshot;
}

SessionIslandStore &SessionIslandStore::shared()
{
    return Platform::current().shared<SessionIslandStore>();
}

SessionIslandStore::SessionIslandStore()
    : m_clock(*Platform::current().clock),
      m_home(Platform::current().folders.home),
      m_path(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/island-sessions.json"_L1)
{
}

void SessionIslandStore::saveParents(const QList<AgentSession> &cards)
{
    // The time is that of the publication, not of the write. The task uses this object, which
    // works because m_writer is declared after the members that write() needs and is therefore
    // destroyed before them.
    m_writer.submit([this, cards, now = m_clock.now()] {
        write(cards, now); // if that fails, the next publication tries again
        return std::monostate();
    });
}

// Until a save has succeeded m_savedFile is empty, so nothing is skipped. Comparing the stamp as
// well brings the file back if something else has changed or removed it.
void SessionIslandStore::write(const QList<AgentSession> &cards, const QDateTime &now)
{
    // The cards are published all day: the disk would never come to rest.
    if (m_savedFile && cards == m_savedCards && FileStamp::of(m_path) == m_savedFile)
        return;
    if (!JsonFile::save(m_path, snapshotOf(cards, now, m_home), {.readers = Files::Readers::OwnerOnly}))
        return;
    // Remembered only after a successful save, since otherwise the same cards would be skipped
    // next time.
    m_savedCards = cards;
    m_savedFile = FileStamp::of(m_path);
}

QList<AgentSession> SessionIslandStore::loadSeed()
{
    m_writer.flush();
    const auto snapshot = JsonFile::load<IslandSnapshotDTO>(m_path);
    if (!snapshot)
        return {};
    QList<AgentSession> cards;
    for (const PersistedSessionDTO &record : snapshot->sessions) {
        if (!record.id.isEmpty())
            cards << record.toCard();
    }
    // Filtered on loading too, so a saved card that the policy no longer accepts stays away.
    return CardWorthinessPolicy::filterIslandWorthy(std::move(cards), m_home);
}

QList<AgentSession> SessionIslandStore::cachedLookupScan(Force force)
{
    std::unique_lock lock(m_cacheLock);
    // No scan gives -1 and so counts as stale, as does an age of exactly 90000 ms.
    const qint64 age = m_lookup ? m_lookup->at.msecsTo(m_clock.now()) : -1; // also negative if the clock was set back
    if (force == Force::No && age >= 0 && age < lookupLifetime.count())
        return m_lookup->sessions;
    // Others can use the cache during the slow scan. Two callers may then scan at once, and the
    // one that finishes last sets the cache.
    lock.unlock();

    const QList<AgentSession> cards = SessionDiscovery::shared().scan(ScanScope::Lookup);
    lock.lock();
    m_lookup = {m_clock.now(), cards};
    return cards;
}

void SessionIslandStore::forgetLookupScan()
{
    const std::lock_guard lock(m_cacheLock);
    m_lookup.reset();
}
