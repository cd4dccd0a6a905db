#pragma once

#include "App/Copies/ExtraCopyReport.h"
#include "Island/HealthStripItem.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"

Q_MOC_INCLUDE("System/SystemResourceMonitor.h")
class AppState;
class SystemResourceMonitor;

/// What keeps the program from working well: permissions, extra copies, its place.
class HealthState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(SystemResourceMonitor *resources READ resources CONSTANT)
    PUBLISHED(QList<HealthStripItem>, healthStripItems, setHealthStripItems)
    PUBLISHED(bool, tccTalkBlocked, setTccTalkBlocked) ///< because of extra copies of the program
    PUBLISHED_OPTIONAL(ExtraCopyReport, tccPoisonReport, setTccPoisonReport)

public:
    enum class PresentIfBlocked { No, Yes };

    explicit HealthState(AppState &app);

    static SystemResourceMonitor *resources();

    bool permissionGrantPendingExpandRefresh = false; ///< the user went to grant something, and has not yet

    /// What it says about other copies follows when they have been looked for.
    Q_INVOKABLE void refreshHealthStrip();
    Q_INVOKABLE void handleHealthStripAction(HealthStripItem::HealthStripAction action);
    /// For when the user may be back from the system's settings.
    void recheckPermissions();
    void beginPermissionGrantWatch();
    void cancelPermissionGrantWatch() { m_permissionGrantWatchTask.cancel(); }

    /// Looks for other copies in the background.
    void refreshTCCPoisonState(PresentIfBlocked present);
    Q_SIGNAL void repairWindowWanted();
    /// Looks at once. True, and says so, if talk must not start.
    bool denyTalkIfPoisoned();
    void quitTCCPoisonCopies();
    void revealExtraCopiesInFinder();

private:
    void rebuildStrip();
    void checkPermissionGrant(int checksLeft);
    void applyCopyReport(const ExtraCopyReport &report, PresentIfBlocked present);

    AppState &m_app;
    DelayedWork m_permissionGrantWatchTask;
    bool m_isLookingForCopies = false;
    std::optional<PresentIfBlocked> m_nextLookForCopies;
};
