#pragma once

#include "Platform/Force.h"
#include "Platform/Storage/BackgroundWriter.h"
#include "Platform/Storage/FileStamp.h"
#include "Sessions/AgentSession.h"

class Clock;

/// The island's cards from one launch to the next, and the last scan for older sessions. Safe from any thread.
class SessionIslandStore
{
public:
    static SessionIslandStore &shared();
    SessionIslandStore();

    /// Returns at once: the file is written in the background, at the latest when the store ends.
    void saveParents(const QList<AgentSession> &cards);
    /// The saved cards; none if anything is wrong with the file.
    QList<AgentSession> loadSeed();

    /// The older sessions as well as the live ones. Scans unless it did so lately, so never on the main thread.
    QList<AgentSession> cachedLookupScan(Force force);
    void forgetLookupScan();

private:
    struct LookupScan
    {
        QDateTime at;
        QList<AgentSession> sessions;
    };

    void write(const QList<AgentSession> &cards, const QDateTime &now);

    const Clock &m_clock;
    const QString m_home;
    const QString m_path;
    QList<AgentSession> m_savedCards; // these two are the writer's alone
    std::optional<FileStamp> m_savedFile;
    BackgroundWriter m_writer{QStringLiteral("Sessions")};

    std::mutex m_cacheLock;
    std::optional<LookupScan> m_lookup;
};
