#pragma once

#include "Sessions/Discovery/DiscoveryCaches.h"
#include "Sessions/SessionAgentStatus.h"

/// What the logs in a session folder of Grok or OpenGrok tell about the work going on.
namespace GrokActivity {

std::optional<QDateTime> grokSessionLastActivity(const QString &sessionDir);

/// `sessionDir` may be empty.
SessionAgentStatus inferGrokStatus(DiscoveryCaches &caches, const QString &sessionDir, const QDateTime &activityAt,
                                   const QDateTime &now);
/// `startedAt` is the start of the session's process: what an earlier one asked, nobody can answer any more.
bool waitsForPermission(DiscoveryCaches &caches, const QString &sessionDir, const std::optional<QDateTime> &startedAt);

/// What "updates.jsonl" tells.
std::optional<StatusSignals> parseGrokStatusSignals(const QString &path);

} // namespace GrokActivity
