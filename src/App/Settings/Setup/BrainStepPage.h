#pragma once

#include "App/Settings/Setup/SetupPage.h"
#include "Platform/StopScope.h"

/// The step in which the user chooses a brain and has it checked.
class BrainStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, providers)
    SHOWN(QString, provider)
    SHOWN(QString, keyName) ///< empty if the provider is asked with a sign-in
    SHOWN(QString, keyNote)
    SHOWN(QString, key)
    SHOWN(bool, hasAuthFile)
    SHOWN(QString, checkTitle)
    SHOWN(bool, isTested)
    SHOWN(QString, error)
    SHOWN(QString, news) ///< how far the check has come, or its good result
    SHOWN(QString, otherBrain) ///< names the brain in the settings if none of the cards stands for it

public:
    explicit BrainStepPage(AppState &app);

    /// Forgets the result of the check, also if this provider was chosen already.
    Q_INVOKABLE void selectProvider(const QString &id);
    Q_INVOKABLE void editKey(const QString &key);
    /// Saves the choice, then asks the brain something.
    Q_INVOKABLE void check();

private:
    void askBrain();
    void lookForAuthFiles();
    void forgetAnswer();

    QStringList m_withAuthFile;
    bool m_isChecking = false;
    QString m_answer;
    QString m_problem;
    StopScope m_question;
};
