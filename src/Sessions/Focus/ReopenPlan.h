#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/LiveAgentKind.h"

/// How a session that has ended is opened again.
struct ReopenPlan
{
    enum class Route { Cursor, TerminalAtExistingPath, TerminalByResumeToken, Transcript, Generic, None };

    explicit ReopenPlan(const AgentSession &card);

    AgentSession session;
    LiveAgentKind kind;
    QString cwd;
    QString project;
    SessionResumeMode resume;
    QString resumeNote;

    bool isResumed() const { return resume.kind != SessionResumeMode::None; }
    /// "Claude · lantern"
    QString name() const;
    /// Where the folder is today; empty if it is gone. Looks at the disk.
    QString existingFolder(const QString &home) const;
    Route route(const QString &existingFolder) const;
    /// Whether a card may be this session, started again in `folder`.
    bool mayHaveBecome(const AgentSession &card, const QString &folder, const QString &home) const;
};
