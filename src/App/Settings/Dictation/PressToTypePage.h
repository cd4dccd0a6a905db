#pragma once

#include "App/Settings/SettingsPage.h"

class DictationController;

/// The switches, and the status of press-to-type.
class PressToTypePage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, hint)
    SHOWN(bool, isEnabled)
    SHOWN(bool, autoPaste)
    SHOWN(bool, isRecording)
    SHOWN(bool, isWorking)
    SHOWN(QString, statusText)
    SHOWN(QString, errorMessage)

public:
    explicit PressToTypePage(AppState &app);

    Q_INVOKABLE void setEnabled(bool isOn);
    Q_INVOKABLE void setAutoPaste(bool isOn);

    Q_INVOKABLE void refresh();
    Q_INVOKABLE void testPaste();

private:
    DictationController &m_dictation;
};
