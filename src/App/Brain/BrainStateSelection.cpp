/*
 * Carries a choice of provider or model into the settings, the published state, the status line
 * and the recent choices, and then has the brain probed. A new provider must be in the settings
 * first, because the model lookup and the entry among the recents read it from there. The model
 * lists arrive later, so each load checks whether it is still wanted. The last methods turn the
 * current choice into text.
 */
#include "App/Brain/BrainState.h"

#include "Settings/BrainSettings.h"
#include "System/LocalStackService.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/BrainSwitchPolicy.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

static constexpr qsizetype mostRecents = 4;

void BrainState::applyLLMProvider(LLMProvider provider, Record record)
{
    llmProvider.set(provider);
    const QString model = modelOfChosenProvider();
    showChosenModel(model, record);
    // What the last probe found was about the previous brain, so this one counts as unhealthy
    // until it has been probed itself.
    setLlmHealthy(false);

    const QString title = BrainService::asSet(provider).title;
    showStatus(u"Orchestrator brain → "_s + title);
    noteActivity(u"Brain → "_s + title, model);

    if (KeyField *key = serviceKey(provider)) {
        key->refresh();
    } else if (provider == LLMProvider::Nim) {
        // Reached only if there is no service key field for the provider. The store of the NIM key
        // reports no status, so its status and its check are started here.
        m_nimKey->setDraft({});
        refreshNimKeyStatusFromStore();
        validateNimCredentials(Validation::Silent);
    }
    exploreProvider(provider);
}

QCoro::Task<> BrainState::exploreProvider(LLMProvider provider)
{
    const std::stop_token stop = m_life.token();
    // Either wait may outlast the choice or this object's life. The token is asked first, and a
    // provider that has been left gets no further lists.
    const auto isStillChosen = [&] { return !stop.stop_requested() && llmProvider() == provider; };
    co_await probeBrain();
    if (isStillChosen())
        co_await refreshProviderModelList();
    if (isStillChosen() && provider == LLMProvider::Local)
        co_await refreshLocalModelList();
}

void BrainState::applyLLMModel(const QString &identifier, Record record)
{
    const QString model = identifier.trimmed();
    if (model.isEmpty())
        return;

    if (llmProvider() == LLMProvider::AppleFoundation) {
        // Nothing is stored: this provider has no model of its own to set, so the shown name goes
        // back to the fixed one.
        setLlmModelSlug(modelOfChosenProvider());
        showStatus(u"No brain yet: choose one in Settings → Brain"_s);
    } else if (llmProvider() == LLMProvider::Nim && NimModelCatalogPolicy::isExcludedFromSelection(model)) {
        replaceBlockedNimModel();
        // Only the part after the last slash is shown: "vendor/model" becomes "model".
        showStatus(u"That model is blocked (hangs on NIM) — using "_s + llmModelSlug().section(u'/', -1));
    } else {
        storeModel(model);
        showChosenModel(model, record);
        showStatus(u"Model → "_s + model);
    }
    probeBrain();
}

void BrainState::storeModel(const QString &model)
{
    BrainService::of(llmProvider()).model.store(model);
    if (llmProvider() == LLMProvider::Local)
        LocalStackService::shared().recomputeRecommendation(model, llmDiskModels());
    else if (KeyField *key = serviceKey(llmProvider()))
        key->setMessage(u"Model changed — Test to verify access."_s);
}

void BrainState::showChosenModel(const QString &model, Record record)
{
    setLlmModelSlug(model);
    setLlmSelectedModel(model);
    // The entry takes its provider from the settings, so a new provider has to be set before this
    // runs.
    if (record == Record::Yes)
        noteBrainChoice({Cases::rawValue(llmProvider()), model});
    refreshBrainTurboModel();
}

BrainSwitchState BrainState::brainSwitchState() const
{
    return {BrillhavenSettings::llmProvider(), llmSelectedModel(), llmModelSlug(), llmTurboModel(), brainRecents()};
}

void BrainState::noteBrainChoice(const BrainChoice &choice)
{
    const QList<BrainChoice> recents = BrainSwitchPolicy::recording(choice, brainRecents(), mostRecents);
    // A choice that leaves the list as it was causes neither a signal nor a write.
    if (recents == brainRecents())
        return;
    setBrainRecents(recents);
    BrillhavenSettings::brainRecents.set(recents);
}

void BrainState::noteProviderModels(const QStringList &models, const QString &owner)
{
    setProviderModelIDs(models);
    setProviderModelOwner(owner);
    // Grows even if the same list came back, so that a reload can be noticed.
    setProviderModelRevision(providerModelRevision() + 1);
}

QCoro::Task<> BrainState::refreshProviderModelList()
{
    const std::stop_token stop = m_providerModelLoad.renew();
    // Read before the wait, so that the list carries the provider it was loaded for, even if
    // another is chosen meanwhile.
    const LLMProvider provider = llmProvider();
    const auto models = co_await ProviderCLIModelCatalog::load(provider, stop);
    // A stopped load leaves the old list standing; one that gave no result falls back to the
    // provider's fallback list.
    if (!stop.stop_requested())
        noteProviderModels(models ? *models : ProviderCLIModelCatalog::fallbackModels(provider),
                           Cases::rawValue(provider));
}

QString BrainState::modelLabel() const
{
    const LLMProvider provider = BrillhavenSettings::llmProvider();
    return provider == LLMProvider::AppleFoundation ? Cases::label(provider) : llmModelSlug().trimmed();
}

QString BrainState::brainLine()
{
    const BrainConfig brain = ChatCompletionsClient::config(OrchestratorBrainScope::Snapshot::fromSettings());
    if (brain.transport == BrainConfig::OnDevice)
        return Cases::label(brain.provider);
    const BrainService service = BrainService::of(brain);
    if (service.inPrompt.isEmpty())
        return u"%1 %2"_s.arg(service.name, brain.model);
    // Filled with `replace` and not with `arg`, so a text that has no place for the address simply
    // goes without it.
    return QString(service.inPrompt)
        .replace("%1"_L1, brain.model)
        .replace("%2"_L1, HudBrainPolicy::shownAddress(brain.baseURL));
}
