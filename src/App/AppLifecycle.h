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
    /// May be called twice. The state is not started again afterwards.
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
    int m_fileNews = -1; ///< the latest news of a file that can't be read or saved
    StatusHold m_unsaved;
    std::unique_ptr<QObject> m_observer; ///< receives all notices; without it none come, not even those on their way
};
