#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// How spoken commands are understood, and long answers shortened.
class HearingPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, typeKey)
    SHOWN(QString, talkKey)
    SHOWN(QString, talkKeyDetail)
    SHOWN(bool, digestsLongReplies)
    SHOWN(QString, thresholdLine)
    SHOWN_CONSTANT(QList<SettingsChoice>, readModes)
    SHOWN(QString, readMode)
    SHOWN(QString, aliases)
    SHOWN(bool, clarifiesPhrases)
    SHOWN(QString, lastHeardLine)

public:
    explicit HearingPage(AppState &app);

    Q_INVOKABLE void setDigestsLongReplies(bool isOn);
    Q_INVOKABLE void stepWordThreshold(int steps);
    Q_INVOKABLE void selectReadMode(const QString &id);
    /// Stores the text as it is typed, with blanks at its end.
    Q_INVOKABLE void editAliases(const QString &text);
    Q_INVOKABLE void setClarifiesPhrases(bool isOn);
};
