#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Discovery/BoundedCache.h"

#include <QSet>

#include <stop_token>

/// Which sessions work in a folder with changes to tracked files. Waits for git: not for the main thread.
class GitDirtyReader
{
public:
    static GitDirtyReader &shared();

    /// A folder that can't be asked counts as clean, and so does each that `stop` leaves unasked.
    QSet<QString> dirtyIDs(const QList<AgentSession> &sessions, const QDateTime &now, const QString &home,
                           const std::stop_token &stop = {});

private:
    struct Answer
    {
        QDateTime at;
        bool isDirty = false;
    };

    bool isDirty(const QString &folder, const QDateTime &now, const std::stop_token &stop);

    BoundedCache<Answer> m_answers;
};
