#pragma once

#include "Sessions/AgentSession.h"

/// Which agents are at work, condensed so that a change is quickly told.
struct AgentActivity
{
    QStringList visibleHotIDs;
    QString signature;

    bool operator==(const AgentActivity &) const = default;

    /// Looks at the disk: not for the main thread.
    static AgentActivity of(const QList<AgentSession> &sessions, const QDateTime &now);
};
