#pragma once

#include "Platform/Force.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/VelmoraBotTagger.h"
#include "Sessions/LiveAgentKind.h"

#include <QThreadPool>

/// Finds the sessions of coding agents on this machine. Safe from any thread; scans may overlap.
class SessionDiscovery
{
public:
    struct ScanMetrics
    {
        std::optional<ScanScope> scope; ///< none before the first scan
        int durationMs = 0;
        int pidCount = 0;
        int resultCount = 0;
        QDateTime at = AgentSession::distantPast();
    };

    struct Glance
    {
        QList<AgentSession> cards;
        bool seesAgent = false; ///< also one that has no session yet
    };

    static SessionDiscovery &shared();
    SessionDiscovery();
    /// `environment` may name other folders for the agents' files.
    SessionDiscovery(const Platform &platform, QProcessEnvironment environment);

    /// The newest first. Blocks until all scanners are done, so never on the main thread.
    /// With force, all that is known about processes is read anew.
    QList<AgentSession> scan(ScanScope scope, Force forceProcessTable = Force::No);
    /// Enough to tell who waits, and cheap enough to ask all day: it passes over tools that don't run and asks
    /// windows only for titles. The cards are not fit to be shown, and it does not count as a scan.
    Glance glance();
    /// Like a glance's, the cards of one tool, and maybe of others, read anew: whoever is about to type into a session
    /// must not miss a dialog that has only just opened.
    QList<AgentSession> runningNow(LiveAgentKind kind);

    ScanMetrics lastScanMetrics() const;
    DiscoveryCaches &caches() { return m_caches; }

private:
    QList<AgentSession> collect(const ScanContext &context, Force force);
    QList<AgentSession> finalizeScan(QList<AgentSession> cards, const ScanContext &context);
    void recordScanMetrics(const ScanContext &context, qsizetype resultCount, std::chrono::milliseconds duration);

    const Platform &m_platform;
    const QProcessEnvironment m_environment;
    ProcessCache m_processCache;
    DiscoveryCaches m_caches;
    VelmoraBotTagger m_tagger;
    QThreadPool m_pool; // not the callers' pool: scans that fill that one would wait for each other for ever
    std::atomic_bool m_hasLookedUp = false;

    mutable std::mutex m_guard;
    ScanMetrics m_lastScanMetrics;
};
