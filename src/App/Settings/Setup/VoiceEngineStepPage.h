#pragma once

#include "App/Settings/Dictation/TypeEnginePage.h"

/// The choice of the speech engine, and what the chosen one still needs.
class VoiceEngineStepPage : public TypeEnginePage
{
    Q_OBJECT
    SHOWN(QList<SettingsModeItem>, cards)
    SHOWN(QString, whisperReadyLine)
    SHOWN(QString, downloadFailure)
    SHOWN(bool, lacksParakeet)

public:
    explicit VoiceEngineStepPage(AppState &app);

    Q_INVOKABLE void chooseEngine(const QString &id);

private:
    bool m_hasParakeet = true; ///< true until it has been looked for, so that no warning appears too early
};
