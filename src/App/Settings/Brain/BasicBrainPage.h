#pragma once

#include "App/Settings/Brain/BrainPage.h"

/// The top of the brain tab.
class BasicBrainPage : public BrainPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, modes)
    SHOWN(QString, quennetCaption)

public:
    using BrainPage::BrainPage;

    Q_INVOKABLE void check();
    Q_INVOKABLE void selectMode(const QString &id);
    Q_INVOKABLE void openCursorDashboard();
};
