#pragma once

#include "Sessions/Discovery/DiscoveryCaches.h"
#include "Sessions/SessionAgentStatus.h"

/// What a transcript of Cursor's agent tells.
namespace CursorTranscript {

/// The last six lines, at most four of either side.
TranscriptTail parseCursorTranscriptUncached(const QString &path);
std::optional<StatusSignals> parseCursorStatusSignals(const QString &path);

SessionAgentStatus inferCursorAgentStatus(DiscoveryCaches &caches, const QString &transcriptPath,
                                          const QDateTime &activityAt, const QList<SessionChatMessage> &messages,
                                          const QDateTime &now);

} // namespace CursorTranscript
