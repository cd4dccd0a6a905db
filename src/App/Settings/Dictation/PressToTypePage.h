/*
 * Gives the view read-only properties, which it reads again after each `changed`, and takes the
 * user's choices through invokable methods instead of writable properties.
 */
#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

class DictationController;

/// The switches, the modes and the status of press-to-type.
class PressToTypePage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, hint)
    SHOWN(bool, isEnabled)
    SHOWN(bool, autoPaste)
    SHOWN(bool, isRecording)
    SHOWN(bool, isWorking)
    SHOWN(bool, isReady) ///< the speech engine
    SHOWN(QString, statusText)
    SHOWN(QString, errorMessage)
    SHOWN_CONSTANT(QList<SettingsChoice>, modes)
    SHOWN(QString, mode)

public:
    explicit PressToTypePage(AppState &app);

    Q_INVOKABLE void setEnabled(bool isOn);
    Q_INVOKABLE void setAutoPaste(bool isOn);

    Q_INVOKABLE void selectMode(const QString &id);
    Q_INVOKABLE void testPaste();

private:
    // Held by reference and not owned, so the controller must outlive the page.
    DictationController &m_dictation;
};
