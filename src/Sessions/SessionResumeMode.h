#pragma once

#include <QString>

/// Where a command-line agent takes up its work.
struct SessionResumeMode
{
    enum Kind { None, MostRecentForCwd, SessionId };
    Kind kind = None;
    QString sessionId; ///< the agent's own; only with `SessionId`

    bool operator==(const SessionResumeMode &) const = default;
};
