#pragma once

#include "Sessions/Discovery/DiscoveryCaches.h"
#include "Sessions/SessionAgentStatus.h"

/// What the logs in a session folder of Grok or OpenGrok tell about the work going on.
namespace GrokActivity {

std::optional<QDateTime> grokSessionLastActivity(const QString &sessionDir);

/// `sessionDir` may be empty.
SessionAgentStatus inferGrokStatus(DiscoveryCaches &caches, const QString &sessionDir, const QDateTime &activityAt,
                                   const QDateTime &now);
/// Also true of a session that crashed at that moment.
bool waitsForPermission(DiscoveryCaches &caches, const QString &sessionDir);

/// Of "updates.jsonl".
std::optional<StatusSignals> parseGrokStatusSignals(const QString &path);

} // namespace GrokActivity
