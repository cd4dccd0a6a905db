#include "App/Settings/Brain/ProviderModelPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"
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
    switch (m_provider) {
    case LLMProvider::OpenAI: return u"OpenAI / Codex models"_s;
    case LLMProvider::Local: return u"Presets"_s;
    case LLMProvider::Grok: return u"Grok models"_s;
    case LLMProvider::Claude: return u"Claude models"_s;
    case LLMProvider::Nim:
        return brain.nimKey()->isOK() && !brain.nimPopularModels().isEmpty() ? u"Popular NIM models (live)"_s
                                                                             : u"NIM model presets"_s;
    case LLMProvider::AppleFoundation: break;
    }
    return {};
}

QStringList ProviderModelPage::models() const
{
    const BrainState &brain = *m_app.brain();
    if (m_provider == LLMProvider::Local)
        return localModelPresets();
    if (m_provider == LLMProvider::Nim)
        return brain.nimPopularModels().isEmpty() ? nimModelPresets() : brain.nimPopularModels();
    return ProviderCLIModelCatalog::displayList(brain.providerModelIDs(), brain.providerModelOwner(), m_provider);
}

QString ProviderModelPage::model() const
{
    switch (m_provider) {
    case LLMProvider::Local: return llmLocalModel();
    case LLMProvider::Grok: return llmGrokModel();
    case LLMProvider::Claude: return llmClaudeModel();
    case LLMProvider::Nim: return llmNimModel();
    case LLMProvider::OpenAI: // its setting depends on the file of a sign-in
    case LLMProvider::AppleFoundation: break;
    }
    return m_app.brain()->llmSelectedModel();
}

QString ProviderModelPage::modelPlaceholder() const
{
    switch (m_provider) {
    case LLMProvider::OpenAI: return u"gpt-5.6-sol"_s;
    case LLMProvider::Local: return llmLocalModel.byDefault.toString();
    case LLMProvider::Grok: return llmGrokModel.byDefault.toString();
    case LLMProvider::Claude: return llmClaudeModel.byDefault.toString();
    case LLMProvider::Nim: return llmNimModel.byDefault.toString();
    case LLMProvider::AppleFoundation: break;
    }
    return {};
}

void ProviderModelPage::pickModel(const QString &id)
{
    m_app.brain()->applyLLMModel(id, BrainState::Record::Yes);
}

void ProviderModelPage::editModel(const QString &text)
{
    m_app.brain()->applyLLMModel(text, BrainState::Record::No);
}

void ProviderModelPage::submitModel()
{
    pickModel(model());
}

#include "moc_ProviderModelPage.cpp"
