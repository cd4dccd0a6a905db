#pragma once

#include "App/Settings/Dictation/SpeechEngineStatus.h"
#include "App/Settings/Setup/SetupPage.h"

/// The last step: what works now, and what is still missing.
class DoneStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(QString, menuKeyLine)
    /// Empty unless the profile is ready.
    SHOWN(QString, voiceProfileLine)
    SHOWN(bool, isAskingBrain)
    /// A sentence for each thing that is missing, which says where to mend it. Some come later than others.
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
