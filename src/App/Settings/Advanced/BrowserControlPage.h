#pragma once

#include "App/Settings/SettingsPage.h"

/// The card of browser control on the guardrails page, and its terms.
class BrowserControlPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, isAccepted)
    SHOWN(bool, isReady)
    SHOWN(QString, statusLine)
    SHOWN_CONSTANT(QString, termsBody)

public:
    explicit BrowserControlPage(AppState &app);

    Q_INVOKABLE void switchEnabled(bool isOn);
    Q_INVOKABLE void acceptTerms();
    Q_INVOKABLE void recheck();

    /// Control can't be switched on before the terms are accepted.
    Q_SIGNAL void termsNeeded();

private:
    void lookForTool();

    QString m_binaryPath;
};
