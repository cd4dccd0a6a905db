/*
 * Lets the user pick a provider and one of its models. A chosen provider goes to the brain's state
 * and starts a load, whose answer fills `models`; `filtered` follows from that list and the query.
 * Each load takes the place of the one before, and a late answer is dropped.
 */
#include "Notch/Header/BrainModelPickerModel.h"

#include "App/Island/SettingsUIState.h"
#include "Notch/AppForQml.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"

using namespace Qt::StringLiterals;

BrainModelPickerModel::BrainModelPickerModel()
    : m_provider(Cases::rawValue(BrillhavenSettings::llmProvider())), m_app(*AppForQml::state)
{
    // Connected before the first `refresh`, so that `filtered` follows each list that a load sets.
    for (const auto signal : {&BrainModelPickerModel::modelsChanged, &BrainModelPickerModel::queryChanged})
        connect(this, signal, this, [this] { setFiltered(models().filter(query(), Qt::CaseInsensitive)); });
    refresh();
}

QVariantList BrainModelPickerModel::providers()
{
    QVariantList rows;
    for (const LLMProvider provider : BrainService::offered())
        rows << QVariantMap{{u"id"_s, Cases::rawValue(provider)}, {u"title"_s, BrainService::asSet(provider).title}};
    return rows;
}

void BrainModelPickerModel::refresh()
{
    const std::stop_token stop = m_load.renew();
    // A raw value that names no provider counts as AppleFoundation, for which nothing is loaded
    // and only a hint is shown.
    const LLMProvider listed = Cases::fromRawValue<LLMProvider>(provider()).value_or(LLMProvider::AppleFoundation);
    setLoading(listed != LLMProvider::AppleFoundation);
    if (!loading())
        return setDetail(u"No brain yet: choose a provider above."_s);
    setDetail({});
    QCoro::connect(ProviderCLIModelCatalog::load(listed, stop), this,
                   [this, stop](const ProviderCLIModelCatalog::Models &found) {
                       // A replaced load may still answer. Without this check it would put its
                       // models under another provider and end `loading` too early.
                       if (stop.stop_requested())
                           return;
                       // A failure empties the list, so that names from an earlier load don't stay
                       // beside the error text.
                       setModels(found ? *found : QStringList());
                       if (found)
                           m_app.brain()->noteProviderModels(*found, provider());
                       else if (found.error().kind == ChatCompletionsClient::ClientError::MissingCredentials)
                           setDetail(u"Sign in to this provider in Brain settings to list your models."_s);
                       else
                           setDetail(u"Could not load models. Refresh to try again."_s);
                       setLoading(false);
                   });
}

void BrainModelPickerModel::chooseProvider(const QString &rawValue)
{
    const auto chosen = Cases::fromRawValue<LLMProvider>(rawValue);
    if (!chosen || rawValue == provider())
        return;
    // Cleared here because `refresh` leaves the old list until an answer comes, and for
    // AppleFoundation none does.
    setModels({});
    setQuery({});
    m_app.brain()->applyLLMProvider(*chosen, BrainState::Record::Yes);
    // Must come before `refresh`, which reads the provider to load from this property.
    setProvider(rawValue);
    refresh();
}

void BrainModelPickerModel::chooseModel(const QString &model)
{
    m_app.brain()->applyLLMModel(model, BrainState::Record::Yes);
    Q_EMIT selected();
}

void BrainModelPickerModel::openBrainSettings()
{
    Q_EMIT selected();
    SettingsUIState::shared().selectTab(u"brain"_s);
    m_app.island()->openSettings();
}

#include "moc_BrainModelPickerModel.cpp"
