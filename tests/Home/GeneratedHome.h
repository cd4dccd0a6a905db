#pragma once

#include "Home/MadeUpSession.h"

#include <QJsonArray>
#include <QList>
#include <QMap>

#include <chrono>
#include <memory>

class OpencodeWriter;

/// Fills a home folder with sessions of coding agents, in the form in which those tools write them on Linux.
class GeneratedHome
{
public:
    explicit GeneratedHome(QString home);
    ~GeneratedHome(); ///< ends the processes that it started

    /// Makes a git repository below "Projects" and returns its folder.
    QString addProject(const QString &name, const QString &branch = QStringLiteral("main")) const;

    /// Returns the transcript, or the database.
    QString add(const MadeUpSession &session);

    /// Starts a process that looks like the session's tool and does nothing, and enters it in the tool's list of
    /// live sessions. Returns its id, or 0.
    int start(const MadeUpSession &session);
    /// The same entry for a process that the test makes up.
    void listAsLive(const MadeUpSession &session, int pid, quint64 startTicks, const QDateTime &startedAt);
    /// Processes that are no agents; every tenth is an interpreter.
    void startBystanders(int count);
    QString executable(MadeUpSession::Tool tool) const;
    void leaveProcessesRunning() { m_processes.clear(); }

    struct Plan
    {
        int sessions = 20;
        int live = 0; ///< the newest ones: they get a process, and work, wait and rest in turn
        qint64 bytes = 0; ///< of all transcripts together
        std::chrono::seconds span = std::chrono::days(13); ///< age of the oldest; most are much younger
        QDateTime now = QDateTime::currentDateTimeUtc();
    };
    /// Sessions of all tools, newest first, some with long names, right-to-left text and emoji.
    QList<MadeUpSession> fill(const Plan &plan);

    /// Creates the folder too.
    static void write(const QString &path, const QByteArray &content, const QDateTime &modified = {});
    static void setModified(const QString &path, const QDateTime &modified);

private:
    QString m_home;
    std::unique_ptr<OpencodeWriter> m_opencode;
    QMap<MadeUpSession::Tool, QJsonArray> m_activeGrokSessions;
    QList<int> m_processes;
};
