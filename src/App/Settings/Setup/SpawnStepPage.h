/*
 * Offers the launch check to the interface: what would be run, how it went, and the actions to
 * start and confirm it.
 */
#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// The launch check.
class SpawnStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(QString, appName)
    SHOWN(QString, command)
    SHOWN(QString, explanation)
    SHOWN(QString, result)
    SHOWN(bool, isResultGood)
    SHOWN(bool, isSpawning)
    SHOWN(bool, isVerified)

public:
    using SetupPage::SetupPage;

    Q_INVOKABLE void run();
    Q_INVOKABLE void confirm();
};
