#pragma once

#include "Sessions/Terminals/TerminalWindowLiveness.h"

/// What is left of a session at this moment.
struct SessionPresence
{
    TerminalWindowLiveness::Scan scan;
    bool processLive = false;
    bool windowLive = false;

    bool isLive() const { return processLive || windowLive; }
    /// "process+window"
    QString word() const;

    /// `cards` are all that are listed. Asks processes and windows: not for the main thread.
    static SessionPresence of(const AgentSession &session, const QList<AgentSession> &cards);
};
