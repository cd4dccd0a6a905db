#pragma once

#include "App/Settings/Brain/BrainPage.h"

/// The fold of the brain tab. Unlike `BasicBrainPage`, it confirms its actions in the status line.
class AdvancedBrainPage : public BrainPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, modes)
    SHOWN(QString, modeBadge)
    SHOWN(bool, showsLocalStack)

public:
    using BrainPage::BrainPage;

    Q_INVOKABLE void check();
    Q_INVOKABLE void selectMode(const QString &id);
};
