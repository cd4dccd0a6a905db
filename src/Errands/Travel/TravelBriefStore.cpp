/*
 * Keeps the trip behind a lock and treats it as empty once it is over two hours old, so a late
 * `update` starts afresh.
 */
#include "Errands/Travel/TravelBriefStore.h"

#include "Platform/Platform.h"

TravelBriefStore &TravelBriefStore::shared()
{
    return Platform::current().shared<TravelBriefStore>();
}

TravelBrief TravelBriefStore::snapshot() const
{
    const std::scoped_lock lock(m_guard);
    const bool isKept =
        m_updatedAt.isValid() && Platform::current().clock->now() - m_updatedAt <= std::chrono::hours(2);
    return isKept ? m_current : TravelBrief();
}

TravelBrief TravelBriefStore::update(const std::function<void(TravelBrief &)> &change)
{
    // `snapshot` locks again, hence the recursive mutex.
    std::unique_lock lock(m_guard);
    TravelBrief brief = snapshot();
    change(brief);
    m_current = brief;
    m_updatedAt = Platform::current().clock->now();
    // Released before the signal, so directly connected slots don't run under the lock.
    lock.unlock();
    Q_EMIT changed();
    return brief;
}

#include "moc_TravelBriefStore.cpp"
