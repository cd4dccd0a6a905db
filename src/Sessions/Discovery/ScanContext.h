#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"
#include "Sessions/Discovery/DiscoveryCaches.h"
#include "Sessions/Discovery/ProcessCache.h"
#include "Sessions/Discovery/ScanScope.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Settings/CodingAgent.h"

#include <QProcessEnvironment>

#include <functional>

class Applications;
class Platform;
class Windows;

/// All that a scanner needs for one scan. The scanners run side by side and share it.
class ScanContext
{
public:
    /// Takes the process table.
    ScanContext(const Platform &platform, QProcessEnvironment environment, ProcessCache &processCache,
                DiscoveryCaches &caches, ScanScope scope, ProcessCache::Rebuild rebuild = {});

    const ScanScope scope;
    const QDateTime now; ///< when the scan began
    const QString home;
    const QProcessEnvironment environment;
    const Processes &processes;
    const Applications &applications;
    const Windows &windows;
    const Terminals &terminals;
    DiscoveryCaches &caches;
    mutable ScanCounters counters;
    const ProcessTable table;
    bool isWary = false; ///< before an order is typed: reads all anew, and what may be a wait for the user is one

    std::chrono::milliseconds age(const QDateTime &time) const { return std::chrono::milliseconds(time.msecsTo(now)); }
    /// Not older than the scope allows.
    bool isRecent(const QDateTime &time) const { return age(time) <= ScanScopes::maxAge(scope); }

    /// Of sessions that each give a card, leaves the recent ones, the newest first, and of those no more than the scan
    /// can return: reading the others would be most of its work. `timeOf` gives what will be a card's `lastActivity`.
    template<typename Session, typename TimeOf>
    void keepNewest(QList<Session> &sessions, TimeOf timeOf) const
    {
        sessions.removeIf([&](const Session &session) { return !isRecent(timeOf(session)); });
        std::ranges::sort(sessions, std::greater(), timeOf);
        // A live scan still drops cards of one folder, and older ones move up.
        if (scope == ScanScope::Lookup && sessions.size() > ScanScopes::cardCap(scope))
            sessions.erase(sessions.cbegin() + ScanScopes::cardCap(scope), sessions.cend());
    }
    void keepNewest(QList<StampedFile> &transcripts) const;

    /// Like `StampedFile::list`, but a folder is opened only when it has changed.
    QList<StampedFile> list(const StampedFile &folder, QLatin1StringView suffix = {}) const;
    QList<StampedFile> list(const QString &folder, QLatin1StringView suffix = {}) const;

    /// What names the places of an agent's files: variables of its own process, or else of this program.
    QProcessEnvironment environmentOf(int pid) const { return table.environmentByPid.value(pid, environment); }
    using PlaceIn = std::function<QString(const QProcessEnvironment &)>;
    /// The places to which this program's environment and those of running agents lead, in that order, each once.
    QStringList places(const PlaceIn &placeIn) const;
    /// Where agents of a kind keep their files, and where one of them does.
    QStringList agentFolders(LiveAgentKind kind) const;
    QString agentFolder(LiveAgentKind kind, int pid) const;
    /// The folder that an environment variable names, else `belowHome` ("/.local/share").
    QString toolFolder(const QString &variable, const QString &belowHome, const QProcessEnvironment &from) const;

    /// The processes that may be agents.
    const QList<int> &candidatePids() const;
    /// In lower case; empty if it can't be read.
    QString executablePath(int pid) const;
    QStringList cachedProcessArgs(int pid) const { return m_processCache.cachedProcessArgs(pid); }
    /// What an interpreter runs, a path or a module; in lower case, empty for none.
    QString script(int pid) const;
    std::optional<QDateTime> startTime(int pid) const;
    /// The processes that have appeared since that time, and maybe a few more.
    QList<int> pidsSeenSince(const QDateTime &time) const;
    /// The candidates with one of the first in their executable, and interpreters with one of the second in their script.
    QList<int> findPids(const QStringList &pathSubstrings, const QStringList &argSubstrings) const;

    /// Agents write down the folder in which they were started. It may have another name by now.
    QString currentFolder(const QString &recorded) const;

    ProjectNames::Project projectOfFolder(const QString &cwd) const;
    /// The name of the folder's project. Only where that is the home folder, the other two are asked. Never empty.
    QString displayProjectName(const QString &cwd, const QString &sessionDir = {},
                               const QString &transcriptPath = {}) const;
    std::optional<QString> projectNameFromTranscriptPaths(const QString &transcriptPath) const;
    /// Sets `gitBranch` and `gitIsWorktree` by the card's folder.
    void readBranch(AgentSession &card) const;

private:
    ProcessCache &m_processCache;
    const QList<QProcessEnvironment> m_environments; // this program's and those of agents, each once
    // Many sessions share a folder.
    mutable BoundedCache<ProjectNames::Project> m_projects;
    mutable BoundedCache<std::optional<GitBranchReader::Head>> m_heads;
};
