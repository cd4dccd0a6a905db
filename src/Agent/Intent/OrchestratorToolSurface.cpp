#include "Agent/Intent/OrchestratorToolSurface.h"

#include "Agent/Intent/ToolSets.h"
#include "Desktop/Connectors/ConnectorToolPolicy.h"

using namespace Qt::StringLiterals;
using enum ActionHint;

static bool onlyOpensOrHandsOver(const TurnIntent &intent)
{
    static constexpr ActionHint simple[] = {OpenGrok,   OpenAgent, OpenTerminal, OpenApp,
                                            OpenFinder, OpenPath,  HandOff,      GenericOpen};
    return !intent.actions.isEmpty() && std::ranges::all_of(intent.actions, [](ActionHint action) {
        return std::ranges::count(simple, action) > 0;
    });
}

QSet<QString> OrchestratorToolSurface::allowedToolNames(const TurnIntent &intent)
{
    // The core has the tools of all actions but those that follow.
    QSet<QString> names = ToolSets::setOf(ToolSets::core);
    if (intent.has(Screen))
        names += ToolSets::setOf(ToolSets::screen);
    if (intent.has(ArrangeTerminals))
        names += ToolSets::setOf(ToolSets::arrange);
    if (intent.has(FileWrite))
        names += ToolSets::setOf(ToolSets::deepAgent);
    if (!onlyOpensOrHandsOver(intent) && (intent.has(IntentKind::Planning) || intent.has(RunAgent)))
        names += ToolSets::setOf(ToolSets::voiceConfig);
    if (intent.has(HandOff) && !intent.opensAgentOrTerminal())
        names -= {u"open_terminal"_s, u"open_agent"_s, u"open_grok"_s};
    return ConnectorToolPolicy::filterAllowed(names + ConnectorToolPolicy::enabledToolNames());
}
