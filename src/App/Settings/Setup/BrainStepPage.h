#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// The choice of who answers, and its check.
class BrainStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, providers)
    SHOWN(QString, provider)
    SHOWN(QString, key)
    SHOWN(bool, hasAuthFile)
    SHOWN(QString, checkTitle)
    SHOWN(bool, isTested)
    SHOWN(QString, error)

public:
    explicit BrainStepPage(AppState &app);

    /// Takes back the result of the check, also for the one that is chosen.
    Q_INVOKABLE void selectProvider(const QString &id);
    Q_INVOKABLE void editKey(const QString &key);
    Q_INVOKABLE void signInWithClaude();
    Q_INVOKABLE void check();

private:
    void lookForAuthFiles();

    QStringList m_withAuthFile;
};
