/*
 * Narrows the tools for the on-device provider to those flagged light. A given set is intersected
 * with them, so nothing is added and the result may be empty.
 */
#include "Agent/Intent/AppleFoundationOrchestratorPolicy.h"

#include "Tools/BrainTool.h"

std::optional<QSet<QString>> AppleFoundationOrchestratorPolicy::filterAllowedTools(
    const std::optional<QSet<QString>> &names, BrillhavenSettings::LLMProvider provider)
{
    if (provider != BrillhavenSettings::LLMProvider::AppleFoundation)
        return names;
    QSet<QString> light;
    for (const BrainTool &tool : BrainTools::all()) {
        if (tool.isLight)
            light << tool.name.toString();
    }
    return names ? *names & light : light;
}
