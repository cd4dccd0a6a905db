#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// The key of NVIDIA NIM, and once that is valid, the popular models of its catalog.
class NimKeyPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, statusText)
    SHOWN(QString, placeholder)
    SHOWN(bool, canSave)
    SHOWN(QList<SettingsChoice>, models) ///< none unless the key is valid
    /// The chosen model, or the first of `models` if it is not among them.
    SHOWN(QString, shownModel)
    SHOWN(QString, catalogCaption)
    SHOWN(bool, isCatalogEmpty)

public:
    explicit NimKeyPage(AppState &app);

    Q_INVOKABLE void selectModel(const QString &id);

    Q_SIGNAL void keyFieldWanted();
};
