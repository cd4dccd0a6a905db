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

    /// Of the titles that name a session's project, those that name its agent too. The others are a shell's.
    static QStringList agentTitles(const TerminalWindowLiveness::Scan &scan, const AgentSession &session,
                                   const QString &home);
    /// `cards` are all that are listed. Asks processes and windows: not for the main thread.
    static SessionPresence of(const AgentSession &session, const QList<AgentSession> &cards);
};
