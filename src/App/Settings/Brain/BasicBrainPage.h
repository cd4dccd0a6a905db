#pragma once

#include "App/Settings/Brain/BrainPage.h"

/// The top of the brain tab.
class BasicBrainPage : public BrainPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, modes)
    SHOWN(bool, asksOpenAI) ///< the field for its key then follows right below
    SHOWN(QString, quennetCaption)
    /// While the local brain is offline, names a server that answers at another address; else empty.
    SHOWN(QString, otherServer)

public:
    explicit BasicBrainPage(AppState &app);

    Q_INVOKABLE void check();
    Q_INVOKABLE void useOtherServer();
    Q_INVOKABLE void selectMode(const QString &id);
    Q_INVOKABLE void openCursorDashboard();
};
