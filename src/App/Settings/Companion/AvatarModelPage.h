#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

#include <QUrl>

/// Chooses, imports and removes 3D models.
class AvatarModelPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QList<SettingsChoice>, models)
    /// The title says who made a built-in model, the detail under which terms.
    SHOWN_CONSTANT(QList<SettingsChoice>, credits)

public:
    explicit AvatarModelPage(AppState &app);

    Q_INVOKABLE bool isImported(const QString &id) const;
    Q_INVOKABLE void remove(const QString &id);
    Q_INVOKABLE void pickFile();
    /// Imports the first of the files. False refuses the drop.
    Q_INVOKABLE bool handleDrop(const QList<QUrl> &urls);

private:
    QList<SettingsChoice> m_models;
};
