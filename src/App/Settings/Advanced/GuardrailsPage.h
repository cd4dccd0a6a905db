#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"
#include "Platform/DelayedWork.h"

/// What the assistant may do on its own, and what is remembered of the user.
class GuardrailsPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, toolGrantStatusLabel)
    SHOWN(bool, hasActiveGrant)
    SHOWN(QString, waitingLine) ///< empty while no call waits
    SHOWN_CONSTANT(QList<SettingsChoice>, postures)
    SHOWN(QString, posture)
    SHOWN_CONSTANT(QList<int>, grantLengths)
    SHOWN(int, grantMinutes)
    SHOWN(bool, reviewsTalk) ///< false for the default engine, which sends when the talk key is released
    SHOWN(bool, confirmsTalk)
    SHOWN(bool, skipsConfirmForMicroCommands)
    SHOWN(bool, allowsSensitiveApps)
    SHOWN(bool, showsDesktopBanner)
    SHOWN(bool, capturesRegions)

public:
    explicit GuardrailsPage(AppState &app);

    Q_INVOKABLE void allowTools();
    Q_INVOKABLE void lockTools();
    Q_INVOKABLE void selectPosture(const QString &id);
    Q_INVOKABLE void selectGrantMinutes(int minutes);
    Q_INVOKABLE void switchConfirmTalk(bool isOn);
    Q_INVOKABLE void switchSkipConfirm(bool isOn);
    Q_INVOKABLE void switchSensitiveApps(bool isOn);
    Q_INVOKABLE void switchDesktopBanner(bool isOn);
    Q_INVOKABLE void switchRegionScreenshot(bool isOn);
    Q_INVOKABLE void testCapture();
    Q_INVOKABLE void clearDictationHistory();
    Q_INVOKABLE void clearIslandChat();

private:
    DelayedWork m_nextLook; ///< sees when a grant has run out
};
