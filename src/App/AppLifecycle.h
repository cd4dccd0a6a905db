#pragma once

#include "App/Activity/StatusHold.h"
#include "App/HeartbeatWork.h"

#include <memory>

/// Brings the state to life from what is on disk, keeps it fresh, and lets it come to rest at the end.
class AppLifecycle
{
public:
    explicit AppLifecycle(AppState &app);

    void start();
    /// Bears a second call. Nothing starts the state again.
    void stop();

private:
    void bootstrapPersistedStartupState();
    void reloadPublishedSettingsFromDisk();
    void seedIslandSessionsFromDisk();
    void installLaunchObservers();
    void scheduleDeferredStartupWork();
    void subscribeSurfaceExpandRefresh();
    void tidyMemorySoon();

    void islandExpanded();
    void refreshExpandedSurface();
    void whileExpandedAfter(Clock::Duration delay, std::function<void()> work);

    AppState &m_app;
    Clock &m_clock;
    HeartbeatWork m_heartbeatWork;
    PerfHeartbeat m_heartbeat;
    DelayedWork m_expandRefreshTask;
    DelayedWork m_tidying;
    bool m_wasExpanded = false;
    int m_fileNews = -1; ///< what was told last of the user's files
    StatusHold m_unsaved;
    std::unique_ptr<QObject> m_observer; ///< of all notices: they end with it, also those on their way
};
