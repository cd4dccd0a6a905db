#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"
#include "Platform/StopScope.h"

/// How the island and its companion look.
class LookPage : public SettingsPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, themes)
    SHOWN(QString, theme)
    SHOWN_CONSTANT(QList<SettingsChoice>, styles)
    SHOWN(QString, style)
    SHOWN_CONSTANT(QList<SettingsChoice>, glows)
    SHOWN(QString, glow)
    SHOWN(QString, videoFolder)
    /// Whether the clips of the video face were found; empty until they have been looked for.
    SHOWN(QString, videoNote)

public:
    explicit LookPage(AppState &app);

    Q_INVOKABLE void selectTheme(const QString &id);
    Q_INVOKABLE void selectStyle(const QString &id);
    Q_INVOKABLE void selectGlow(const QString &id);
    Q_INVOKABLE void setVideoFolder(const QString &typed);
    Q_INVOKABLE void setShowsFace(bool isOn);

private:
    void lookForClips();

    QString m_videoNote;
    StopScope m_search;
};
