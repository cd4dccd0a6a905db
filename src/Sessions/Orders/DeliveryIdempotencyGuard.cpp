/*
 * Keeps one table of order keys, each in flight or already sent, until it expires. A sender calls
 * begin to claim a key and finish to settle it: success starts the window against duplicates,
 * failure frees the key. Methods ending in Locked expect the caller to hold m_lock, which must not
 * be locked twice.
 */
#include "Sessions/Orders/DeliveryIdempotencyGuard.h"

#include "Platform/Platform.h"

using DeliveryIdempotencyPolicy::BeginResult;
using DeliveryIdempotencyPolicy::SuppressReason;

DeliveryIdempotencyGuard &DeliveryIdempotencyGuard::shared()
{
    return Platform::current().shared<DeliveryIdempotencyGuard>();
}

BeginResult DeliveryIdempotencyGuard::begin(const QString &key, Force force, const QDateTime &now,
                                            std::chrono::seconds expiry, const QDateTime &lastSaid)
{
    const std::lock_guard lock(m_lock);
    pruneLocked(now);
    const auto taken = force == Force::Yes ? std::nullopt : refusalLocked(key, now, lastSaid);
    // A forced claim skips the check and overwrites whatever entry is there.
    if (!taken)
        m_entries.insert(key, {SuppressReason::InFlight, now, now.addSecs(expiry.count())});
    return {taken};
}

std::optional<SuppressReason> DeliveryIdempotencyGuard::refusal(const QString &key, const QDateTime &now,
                                                                const QDateTime &lastSaid) const
{
    const std::lock_guard lock(m_lock);
    return refusalLocked(key, now, lastSaid);
}

std::optional<SuppressReason> DeliveryIdempotencyGuard::refusalLocked(const QString &key, const QDateTime &now,
                                                                      const QDateTime &lastSaid) const
{
    const auto entry = m_entries.constFind(key);
    // refusal doesn't prune, so expiry is tested here too. An order settled at 12:00:00 is free
    // again at exactly 12:00:30.
    if (entry == m_entries.cend() || entry->expiresAt <= now)
        return std::nullopt;
    // New words from the user release only a sent order. One in flight stays blocked, or it could
    // go out twice.
    const bool isSaidAgain = entry->state == SuppressReason::AlreadySent && lastSaid.isValid() && lastSaid > entry->at;
    return isSaidAgain ? std::nullopt : std::optional(entry->state);
}

void DeliveryIdempotencyGuard::finish(const QString &key, bool submitted, const QDateTime &now)
{
    const std::lock_guard lock(m_lock);
    if (submitted)
        m_entries.insert(key, {SuppressReason::AlreadySent, now, now.addSecs(duplicateWindow.count())});
    else
        m_entries.remove(key);
}

void DeliveryIdempotencyGuard::pruneLocked(const QDateTime &now)
{
    m_entries.removeIf([&](const QHash<QString, Entry>::iterator &entry) { return entry->expiresAt <= now; });
}
