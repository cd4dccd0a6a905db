/*
 * Drives a model chooser for the provider that was set when the page was built. Titles,
 * suggestions and notes start from that provider's BrainService entry, and lists held by
 * BrainState take their place where they apply. Changes go to BrainState, whose signals the page
 * follows. Typing applies a model without recording it, while picking or submitting applies and
 * records it.
 */
#include "App/Settings/Brain/ProviderModelPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

ProviderModelPage::ProviderModelPage(AppState &app) : SettingsPage(app), m_provider(llmProvider())
{
    follow(app.brain(), &BrainState::llmModelSlugChanged, &BrainState::llmSelectedModelChanged,
           &BrainState::providerModelRevisionChanged, &BrainState::nimPopularModelsChanged);
    follow(app.brain()->nimKey(), &KeyField::isOKChanged);
}

QString ProviderModelPage::modelsTitle() const
{
    const BrainState &brain = *m_app.brain();
    // The live title needs both an accepted key and a non-empty list; otherwise the service's own
    // title stands.
    const bool isLive = m_provider == LLMProvider::Nim && brain.nimKey()->isOK() && !brain.nimPopularModels().isEmpty();
    return isLive ? u"Popular NIM models (live)"_s : BrainService::of(m_provider).modelsTitle;
}

QStringList ProviderModelPage::models() const
{
    const BrainState &brain = *m_app.brain();
    if (m_provider == LLMProvider::Local)
        return BrainService::of(m_provider).models;
    if (m_provider == LLMProvider::Nim && !brain.nimPopularModels().isEmpty())
        return brain.nimPopularModels();
    return ProviderCLIModelCatalog::displayList(brain.providerModelIDs(), brain.providerModelOwner(), m_provider);
}

QString ProviderModelPage::model() const
{
    // Reading the setting for OpenAI would read a sign-in file.
    return m_provider == LLMProvider::OpenAI ? m_app.brain()->llmSelectedModel()
                                             : BrainService::of(m_provider).model.read();
}

QString ProviderModelPage::modelPlaceholder() const
{
    return m_provider == LLMProvider::OpenAI ? u"gpt-5.6-sol"_s : BrainService::of(m_provider).model.byDefault;
}

QString ProviderModelPage::modelsNote() const
{
    return BrainService::of(m_provider).modelsNote;
}

void ProviderModelPage::pickModel(const QString &id)
{
    m_app.brain()->applyLLMModel(id, BrainState::Record::Yes);
}

// Blank text applies the placeholder, so clearing the OpenAI field applies gpt-5.6-sol. Other text
// is passed on untrimmed.
void ProviderModelPage::editModel(const QString &text)
{
    // Emptied letter by letter, the field would leave its first one as the model.
    m_app.brain()->applyLLMModel(text.trimmed().isEmpty() ? modelPlaceholder() : text, BrainState::Record::No);
}

void ProviderModelPage::submitModel()
{
    // The typed model has been applied already; reading it back and picking it adds the record.
    pickModel(model());
}

#include "moc_ProviderModelPage.cpp"
