#pragma once

#include "App/Settings/Voice/SpokenReplyPage.h"

/// How spoken turns are handled and answered.
class TalkPage : public SpokenReplyPage
{
    Q_OBJECT
    SHOWN(QList<SettingsModeItem>, modes)
    /// The `modes` as rows, for the hearing page.
    SHOWN(QList<SettingsChoice>, modeRows)
    SHOWN(QString, mode)
    SHOWN(bool, usesSpeechEngine)
    SHOWN(bool, reviewsTalk)

public:
    explicit TalkPage(AppState &app);

    Q_INVOKABLE void selectMode(const QString &id);
    /// Goes on after the page is closed.
    Q_INVOKABLE void organizeSessions();
};
