#pragma once

#include "Quota/ProviderQuota.h"

/// When a meter's reading is fetched anew, and which reading it keeps.
namespace QuotaMonitorPolicy {

inline constexpr std::array monitored{QuotaProvider::Grok, QuotaProvider::Cursor, QuotaProvider::Codex,
                                      QuotaProvider::Claude};

/// Whether an error means that the user has not signed in, and so will not pass by itself.
bool isMissingCredential(const QString &error);
/// Whether it is time for a new reading. A missing sign-in is stale at once, since the user may sign in at any time.
/// Other failures wait like readings, and so do Claude's, whose tool has to be started.
bool isStale(const ProviderQuota &quota, const QDateTime &now);
/// A passing failure does not take a good reading's place. A sign-in that is over does not pass by itself, nor does what
/// has lasted long, and the old reading would soon be wrong.
bool replaces(const ProviderQuota &fetched, const ProviderQuota &stored);
/// The status line after a refresh that the user asked for. None if the user has no subscription anywhere.
std::optional<QString> outcomeLine(QList<ProviderQuota> fetched);

} // namespace QuotaMonitorPolicy
