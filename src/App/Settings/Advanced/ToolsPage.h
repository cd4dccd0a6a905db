/*
 * Offers the verification settings as properties, with an invokable method to change each of them.
 * `selectJudge` expects an id from `judges` and ignores one that names no agent.
 */
#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// Whether finished work is judged, and by whom.
class ToolsPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, verifies)
    SHOWN(bool, verifiesUnasked)
    SHOWN(bool, verifiesLightWork)
    SHOWN_CONSTANT(QList<SettingsChoice>, judges)
    SHOWN(QString, judge)

public:
    using SettingsPage::SettingsPage;

    Q_INVOKABLE void switchVerification(bool isOn);
    Q_INVOKABLE void switchUnasked(bool isOn);
    Q_INVOKABLE void switchLightWork(bool isOn);
    Q_INVOKABLE void selectJudge(const QString &id);
};
