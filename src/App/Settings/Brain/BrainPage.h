#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// What the two brain pages share: the choice of the provider, and its state.
class BrainPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QList<SettingsChoice>, providers)
    SHOWN(QString, provider)
    SHOWN(bool, showsNimKey)
    SHOWN(QStringList, keyServices) ///< the chosen provider, if its key lies in a file; else empty
    SHOWN(QString, statusText)
    SHOWN(QString, mode)

public:
    explicit BrainPage(AppState &app);

    Q_INVOKABLE void selectProvider(const QString &id);

protected:
    void storeMode(const QString &id);
};
