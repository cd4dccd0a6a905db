#include "Sessions/Orders/DeliveryIdempotencyGuard.h"

#include "Platform/Platform.h"

using DeliveryIdempotencyPolicy::BeginResult;
using DeliveryIdempotencyPolicy::SuppressReason;

DeliveryIdempotencyGuard &DeliveryIdempotencyGuard::shared()
{
    return Platform::current().shared<DeliveryIdempotencyGuard>();
}

BeginResult DeliveryIdempotencyGuard::begin(const QString &key, Force force, const QDateTime &now,
                                            std::chrono::seconds expiry)
{
    const std::lock_guard lock(m_lock);
    pruneLocked(now);
    if (const auto entry = m_entries.constFind(key); entry != m_entries.cend() && force == Force::No)
        return {entry->state};
    m_entries.insert(key, {SuppressReason::InFlight, now.addSecs(expiry.count())});
    return {};
}

std::optional<SuppressReason> DeliveryIdempotencyGuard::refusal(const QString &key, const QDateTime &now) const
{
    const std::lock_guard lock(m_lock);
    const auto entry = m_entries.constFind(key);
    return entry != m_entries.cend() && entry->expiresAt > now ? std::optional(entry->state) : std::nullopt;
}

void DeliveryIdempotencyGuard::finish(const QString &key, bool submitted, const QDateTime &now)
{
    const std::lock_guard lock(m_lock);
    if (submitted)
        m_entries.insert(key, {SuppressReason::AlreadySent, now.addSecs(duplicateWindow.count())});
    else
        m_entries.remove(key);
}

void DeliveryIdempotencyGuard::pruneLocked(const QDateTime &now)
{
    m_entries.removeIf([&](const QHash<QString, Entry>::iterator &entry) { return entry->expiresAt <= now; });
}
