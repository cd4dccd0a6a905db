#include "Voice/Brains/OrchestratorBrainScope.h"

#include "Settings/BrainSettings.h"
#include "Voice/Brains/CloudModelSetting.h"

#include <utility>

using namespace OrchestratorBrainScope;
using namespace Qt::StringLiterals;

static thread_local const Snapshot *current = nullptr;

/// None for the on-device model, which is the only one of its provider.
static QString Snapshot::*modelField(LLMProvider provider)
{
    switch (provider) {
    case LLMProvider::OpenAI: return &Snapshot::cloudModel;
    case LLMProvider::Local: return &Snapshot::localModel;
    case LLMProvider::Grok: return &Snapshot::grokModel;
    case LLMProvider::Claude: return &Snapshot::claudeModel;
    case LLMProvider::Nim: return &Snapshot::nimModel;
    case LLMProvider::AppleFoundation: break;
    }
    return nullptr;
}

Snapshot Snapshot::fromSettings()
{
    return {.provider = BrillhavenSettings::llmProvider(),
            .cloudModel = BrillhavenSettings::llmCloudModel(),
            .localModel = BrillhavenSettings::llmLocalModel(),
            .localBaseURL = BrillhavenSettings::llmLocalBaseURL(),
            .localAPIKey = BrillhavenSettings::llmLocalAPIKey(),
            .grokModel = BrillhavenSettings::llmGrokModel(),
            .nimBaseURL = BrillhavenSettings::llmNimBaseURL(),
            .nimModel = BrillhavenSettings::llmNimModel(),
            .nimAPIKey = BrillhavenSettings::llmNimAPIKey(),
            .claudeModel = BrillhavenSettings::llmClaudeModel()};
}

Snapshot Snapshot::forHud()
{
    Snapshot snapshot = fromSettings();
    if (BrillhavenSettings::hudUsesSharedBrain())
        return snapshot;

    snapshot.provider = BrillhavenSettings::hudLlmProvider();
    const QString hudModel = BrillhavenSettings::hudLlmModel().trimmed();
    if (const auto field = modelField(snapshot.provider); field && !hudModel.isEmpty())
        snapshot.*field = hudModel;
    return snapshot;
}

QString Snapshot::model() const
{
    const auto field = modelField(provider);
    return field ? this->*field : u"apple-foundation"_s;
}

Snapshot OrchestratorBrainScope::effective()
{
    return current ? *current : Snapshot::fromSettings();
}

Binding::Binding(Snapshot snapshot) : m_snapshot(std::move(snapshot)), m_outer(std::exchange(current, &m_snapshot)) {}

Binding::~Binding()
{
    current = m_outer;
}
