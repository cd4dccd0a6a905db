#include "App/Settings/Brain/BrainPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainSwitchPolicy.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

static QString detailOf(LLMProvider provider)
{
    switch (provider) {
    case LLMProvider::OpenAI: return u"GPT-5.6 Sol / Codex Spark via ChatGPT login, or Platform API key for gpt-4o*."_s;
    case LLMProvider::Local: return u"OpenAI-compatible local server for Rivudero + agent runs."_s;
    case LLMProvider::Grok: return u"Uses ~/.grok OAuth (xAI) for chat and Rivudero. Run grok login once."_s;
    case LLMProvider::Claude:
        return u"Claude Messages for Talk and sessions. Claude CLI OAuth detection; subscription API access must be "
               "tested."_s;
    case LLMProvider::Nim:
        return u"OpenAI-compatible NIM: cloud (build.nvidia.com key) or local http://127.0.0.1:8000/v1."_s;
    case LLMProvider::AppleFoundation: break;
    }
    return {};
}

BrainPage::BrainPage(AppState &app) : SettingsPage(app)
{
    follow(app.brain(), &BrainState::llmHealthyChanged, &BrainState::llmStatusDetailChanged,
           &BrainState::llmModelSlugChanged, &BrainState::llmTurboModelChanged);
}

QList<SettingsChoice> BrainPage::providers() const
{
    QList<SettingsChoice> rows;
    for (const LLMProvider provider : BrainSwitchPolicy::offered())
        rows << SettingsChoice{Cases::rawValue(provider), BrainSwitchPolicy::title(provider), detailOf(provider)};
    return rows;
}

QString BrainPage::provider() const
{
    return Cases::rawValue(llmProvider());
}

bool BrainPage::showsNimKey() const
{
    return llmProvider() == LLMProvider::Nim;
}

QString BrainPage::statusText() const
{
    const BrainState &brain = *m_app.brain();
    if (!brain.llmStatusDetail().isEmpty())
        return brain.llmStatusDetail();
    return brain.llmHealthy() ? u"Brain online"_s : u"Checking…"_s;
}

QString BrainPage::mode() const
{
    return superFastMode() ? u"fast"_s : u"smart"_s;
}

void BrainPage::selectProvider(const QString &id)
{
    if (const auto provider = Cases::fromRawValue<LLMProvider>(id))
        m_app.brain()->applyLLMProvider(*provider, BrainState::Record::Yes);
}

void BrainPage::storeMode(const QString &id)
{
    superFastMode.set(id == "fast"_L1);
    m_app.brain()->refreshBrainTurboModel();
    announceChange();
}

#include "moc_BrainPage.cpp"
