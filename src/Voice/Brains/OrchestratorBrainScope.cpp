#include "Voice/Brains/OrchestratorBrainScope.h"

#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"

#include <utility>

using namespace OrchestratorBrainScope;

static thread_local const Snapshot *current = nullptr;

Snapshot Snapshot::of(LLMProvider provider)
{
    const BrainService &service = BrainService::of(provider);
    Snapshot snapshot{.provider = provider, .model = service.model.read()};
    if (service.addServer)
        service.addServer(snapshot);
    return snapshot;
}

Snapshot Snapshot::fromSettings()
{
    return of(BrillhavenSettings::llmProvider());
}

Snapshot Snapshot::forHud()
{
    if (BrillhavenSettings::hudUsesSharedBrain())
        return fromSettings();
    Snapshot snapshot = of(BrillhavenSettings::hudLlmProvider());
    const QString hudModel = BrillhavenSettings::hudLlmModel().trimmed();
    if (!hudModel.isEmpty() && snapshot.provider != LLMProvider::AppleFoundation)
        snapshot.model = hudModel;
    return snapshot;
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
