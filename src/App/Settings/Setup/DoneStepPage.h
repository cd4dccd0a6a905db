#pragma once

#include "App/Settings/Setup/SetupPage.h"
#include "App/Settings/Dictation/SpeechEngineStatus.h"

/// What the user has now, and what is still missing.
class DoneStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(QString, menuKeyLine)
    /// Empty unless the profile is ready.
    SHOWN(QString, voiceProfileLine)
    SHOWN(bool, isAskingBrain)
    /// A sentence for each, which says where to mend it. They follow as they are found out.
    SHOWN(QStringList, missing)

public:
    explicit DoneStepPage(AppState &app);

    Q_INVOKABLE void refreshStatus();

private:
    SpeechEngineStatus m_engine;
    bool m_lacksEngine = false;
    bool m_isAskingBrain = false;
    QString m_brainProblem;
    StopScope m_brainCheck;
};
