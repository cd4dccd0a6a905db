#pragma once

#include "Sessions/AgentSession.h"

/// A section of the island's list.
struct SessionGroup
{
    QString header;
    QList<AgentSession> sessions; ///< newest first
};

namespace SessionGroups {

/// With a header like "Claude (3)".
SessionGroup counted(const QString &label, const QList<AgentSession> &cards);

/// The group with the newest card first; at equal times, by header.
QList<SessionGroup> sortGroups(QList<SessionGroup> groups);

} // namespace SessionGroups
