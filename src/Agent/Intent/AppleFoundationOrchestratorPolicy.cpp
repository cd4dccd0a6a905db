#include "Agent/Intent/AppleFoundationOrchestratorPolicy.h"

#include "Agent/Intent/ToolSets.h"

std::optional<QSet<QString>> AppleFoundationOrchestratorPolicy::filterAllowedTools(
    const std::optional<QSet<QString>> &names, BrillhavenSettings::LLMProvider provider)
{
    if (provider != BrillhavenSettings::LLMProvider::AppleFoundation)
        return names;
    const QSet<QString> light = ToolSets::setOf(ToolSets::preferredLightTools);
    return names ? *names & light : light;
}
