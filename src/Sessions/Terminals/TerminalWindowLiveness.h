#pragma once

#include "Sessions/AgentSession.h"

#include <QSet>

class Processes;
struct ManagedWindow;

/// Whether the session of a card still has a process, or a terminal window on screen.
namespace TerminalWindowLiveness {

struct Scan
{
    QStringList titles; ///< in lower case, one for each window that has one
    QSet<int> ownerPIDs;

    static Scan of(const QList<ManagedWindow> &terminals);
    bool isEmpty() const { return titles.isEmpty() && ownerPIDs.isEmpty(); }
    bool operator==(const Scan &) const = default;
};

/// Up to two seconds old. It asks the window system, so not for the main thread.
Scan scan();

/// All that the rules below go by. Once gathered, they may be asked on any thread.
struct Evidence
{
    Scan scan;
    QSet<int> runningPids;
    QString home;

    /// Takes a scan and probes the processes of these cards.
    static Evidence gather(const QList<AgentSession> &cards, const Processes &processes, const QString &home);
    bool isRunning(const AgentSession &session) const { return runningPids.contains(session.cliPidOrZero()); }
};

/// How many of the titles name the session's project or folder together with a sign of an agent.
qsizetype countMatchingTitles(const QStringList &titles, const AgentSession &session, const QString &home);
bool titleScanMatches(const QStringList &titles, const AgentSession &session, const QString &home);
/// Too general to be recognised by a title.
bool isWeakWindowMatchIdentity(const AgentSession &session, const QString &home);

/// False while no terminal is on screen, also for a process that runs.
bool matches(const AgentSession &session, const Evidence &evidence);
bool isLive(const AgentSession &session, const Evidence &evidence);
QSet<QString> liveIDs(const QList<AgentSession> &sessions, const Evidence &evidence);

/// The live cards, with one session for each matching window that no running agent accounts for. Ordered by id.
QList<AgentSession> promoteOpenWindowSessions(const QList<AgentSession> &live, const QList<AgentSession> &candidates,
                                              const Evidence &evidence);

} // namespace TerminalWindowLiveness
