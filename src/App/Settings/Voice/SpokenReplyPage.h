#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// The engine that speaks replies, and how much it says, for each page that shows them.
class SpokenReplyPage : public SettingsPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, engines)
    SHOWN(QString, engine)
    SHOWN_CONSTANT(QList<SettingsChoice>, verbosities)
    SHOWN(QString, verbosity)

public:
    explicit SpokenReplyPage(AppState &app);

    Q_INVOKABLE void chooseEngine(const QString &id);
    Q_INVOKABLE void chooseVerbosity(const QString &id);
};
