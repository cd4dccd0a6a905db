#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"
#include "Platform/DelayedWork.h"

/// What bounds the assistant's own actions.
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
    SHOWN(bool, reviewsTalk) ///< the default engine sends when the key is let go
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
    DelayedWork m_nextLook; ///< a grant ends by itself
};
