#pragma once

#include "Island/HealthStripItem.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"

class AppState;

/// What keeps the program from working well, such as a missing microphone.
class HealthState : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<HealthStripItem>, healthStripItems, setHealthStripItems)

public:
    explicit HealthState(AppState &app);

    bool permissionGrantPendingExpandRefresh = false; ///< the user went to grant a permission, which is still missing

    void refreshHealthStrip();
    Q_INVOKABLE void handleHealthStripAction(HealthStripItem::HealthStripAction action);
    /// Called when the user may have come back from the system's settings.
    void recheckPermissions();
    void beginPermissionGrantWatch();
    void cancelPermissionGrantWatch() { m_permissionGrantWatchTask.cancel(); }

private:
    void checkPermissionGrant(int checksLeft);

    AppState &m_app;
    DelayedWork m_permissionGrantWatchTask;
};
