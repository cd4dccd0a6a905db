#pragma once

#include "App/Settings/SettingsPage.h"
#include "Settings/SettingsChoices.h"

/// The model of one provider: the one that was chosen when this was made. Another provider gets a page object of its own.
class ProviderModelPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, modelsTitle)
    SHOWN(QStringList, models)
    SHOWN(QString, model)
    SHOWN_CONSTANT(QString, modelPlaceholder)
    SHOWN_CONSTANT(QString, modelsNote)

public:
    explicit ProviderModelPage(AppState &app);

    Q_INVOKABLE void pickModel(const QString &id);
    /// Called at each key. The text counts at once, but is not noted among the recent brains.
    Q_INVOKABLE void editModel(const QString &text);
    /// Notes the model among the recent brains, as it was stored.
    Q_INVOKABLE void submitModel();

private:
    const BrillhavenSettings::LLMProvider m_provider;
};
