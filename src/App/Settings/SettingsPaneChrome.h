#pragma once

#include "App/Settings/Dictation/SpeechEngineStatus.h"
#include "App/Settings/SettingsPage.h"
#include "App/Island/SettingsProductSurface.h"
#include "Platform/Published.h"

/// What stands around the pages: rail, header and folds. Made anew each time the settings open.
class SettingsPaneChrome : public SettingsPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsTab>, tabs)
    SHOWN_CONSTANT(QString, appVersionLabel)
    SHOWN(QString, tab)
    SHOWN(QString, title)
    SHOWN(QString, subtitle)
    SHOWN(QString, shortBrain)
    SHOWN(bool, showsSpeechStatus)
    SHOWN(bool, sttReady)
    SHOWN(QString, sttStatusLabel)
    /// The `objectName` of the section that was asked for; empty if none was.
    SHOWN(QString, revealedAnchor)
    PUBLISHED(QStringList, openFolds, setOpenFolds) ///< by the `objectName` of their sections
    PUBLISHED(double, viewportHeight, setViewportHeight)

public:
    explicit SettingsPaneChrome(AppState &app);

    Q_INVOKABLE void toggleFold(const QString &anchor);
    Q_INVOKABLE void quit();

    /// The view is to scroll to `revealedAnchor`, whose fold is open by now.
    Q_SIGNAL void revealRequested();

private:
    void followSelection();
    void openRevealedFold();
    void warmUpCompanion();
    void refreshSpeechStatus();
    bool isTalkRealtime() const;

    QString m_tab;
    SpeechEngineStatus m_speech;
};
