/*
 * Looks up the model that the settings hold for the chosen provider, and starts the state with it.
 */
#include "App/BrainState.h"

#include "App/Settings/BrainSettings.h"

using namespace Qt::StringLiterals;

static QString modelOfChosenProvider()
{
    using namespace BrillhavenSettings;
    switch (llmProvider()) {
    case LLMProvider::OpenAI: return llmCloudModel();
    case LLMProvider::Local: return llmLocalModel();
    case LLMProvider::Grok: return llmGrokModel();
    case LLMProvider::Claude: return llmClaudeModel();
    case LLMProvider::Nim: return llmNimModel();
    case LLMProvider::AppleFoundation: break;
    }
    return u"apple-foundation"_s;
}

// The chosen model is copied from the shown one, which must therefore stay declared before it in
// the class.
BrainState::BrainState(AppState &app)
    : m_llmModelSlug(modelOfChosenProvider()),
      m_llmSelectedModel(m_llmModelSlug),
      m_brainRecents(BrillhavenSettings::brainRecents()),
      m_app(app)
{
}

#include "moc_BrainState.cpp"
