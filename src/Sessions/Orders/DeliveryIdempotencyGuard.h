#pragma once

#include "Platform/Force.h"
#include "Sessions/Orders/DeliveryIdempotencyPolicy.h"

#include <QDateTime>
#include <QHash>

#include <chrono>
#include <mutex>

/// Remembers which hand-offs are under way or have just gone out. Safe from any thread.
class DeliveryIdempotencyGuard
{
public:
    static constexpr std::chrono::seconds duplicateWindow{30};

    static DeliveryIdempotencyGuard &shared();

    /// Claims the key, unless it is taken. What was sent before the user `lastSaid` something may be sent again.
    [[nodiscard]] DeliveryIdempotencyPolicy::BeginResult begin(const QString &key, Force force, const QDateTime &now,
                                                               std::chrono::seconds expiry,
                                                               const QDateTime &lastSaid = {});
    /// Why `begin` would refuse the key.
    std::optional<DeliveryIdempotencyPolicy::SuppressReason> refusal(const QString &key, const QDateTime &now,
                                                                     const QDateTime &lastSaid = {}) const;
    /// An order that did not go out may be tried again at once.
    void finish(const QString &key, bool submitted, const QDateTime &now);

private:
    struct Entry
    {
        DeliveryIdempotencyPolicy::SuppressReason state;
        QDateTime at;
        QDateTime expiresAt;
    };

    std::optional<DeliveryIdempotencyPolicy::SuppressReason> refusalLocked(const QString &key, const QDateTime &now,
                                                                           const QDateTime &lastSaid) const;
    void pruneLocked(const QDateTime &now);

    mutable std::mutex m_lock;
    QHash<QString, Entry> m_entries;
};
