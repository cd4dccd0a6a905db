#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

/// The floating head: its size, its brain and how it behaves.
class HudPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, diameterLabel)
    SHOWN(QString, hotkeyNote)

    SHOWN(QString, brainLabel)
    SHOWN(bool, usesSharedBrain)
    SHOWN_CONSTANT(QList<SettingsChoice>, providers)
    SHOWN(QString, provider)
    SHOWN(QStringList, models)
    SHOWN(QString, model)

    SHOWN(bool, bounces)
    SHOWN(bool, expandsOnHover)
    SHOWN(bool, letsClicksThrough)

public:
    explicit HudPage(AppState &app);

    /// If the HUD gets a brain of its own, that begins as a copy of the main one.
    Q_INVOKABLE void setUsesSharedBrain(bool isOn);
    Q_INVOKABLE void selectProvider(const QString &id);
    Q_INVOKABLE void pickModel(const QString &id);

    Q_INVOKABLE void setBounces(bool isOn);
    Q_INVOKABLE void setExpandsOnHover(bool isOn);
    Q_INVOKABLE void setLetsClicksThrough(bool isOn);

private:
    /// Asks the provider of the HUD's own brain for its models.
    QCoro::Task<> loadModels();

    QStringList m_models;
    StopScope m_loading;
};
