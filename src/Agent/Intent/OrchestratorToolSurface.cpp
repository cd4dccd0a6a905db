/*
 * Builds the set of tool names for a turn from its intent: a fixed base, groups added for what the
 * intent asks and for what was just used, then one subtraction, then the connectors' filter.
 */
#include "Agent/Intent/OrchestratorToolSurface.h"

#include "Desktop/Connectors/ConnectorToolPolicy.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;
using enum ActionHint;

// False for a turn without actions, which all_of alone would call true: a Planning turn with no
// action still gets the planning tools below, one with only OpenApp doesn't.
static bool onlyOpensOrHandsOver(const TurnIntent &intent)
{
    static constexpr ActionHint simple[] = {OpenGrok,   OpenAgent, OpenTerminal, OpenApp,
                                            OpenFinder, OpenPath,  HandOff,      GenericOpen};
    return !intent.actions.isEmpty() && std::ranges::all_of(intent.actions, [](ActionHint action) {
        return std::ranges::count(simple, action) > 0;
    });
}

QSet<QString> OrchestratorToolSurface::allowedToolNames(const TurnIntent &intent, const QStringList &justUsed)
{
    using BrainTools::offered;
    using Offer = BrainTool::Offer;
    QSet<QString> names = offered(Offer::Always);
    if (intent.has(ArrangeTerminals))
        names += offered(Offer::ForArranging);
    if (intent.has(FileWrite))
        names += offered(Offer::ForWriting);
    if (!onlyOpensOrHandsOver(intent) && (intent.has(IntentKind::Planning) || intent.has(RunAgent)))
        names += offered(Offer::ForPlanning);
    for (const QString &tool : justUsed) { // "No, the other one" speaks of those
        // Connector tools come in at the end by what is enabled now, not by having been used.
        if (const BrainTool *record = BrainTools::find(tool); record && record->offer != Offer::ByConnector)
            names += offered(record->offer);
    }
    // Stands after the loop, since justUsed may have brought these three back.
    if (intent.has(HandOff) && !intent.saysGoAhead && !intent.opensAgentOrTerminal())
        names -= {u"open_terminal"_s, u"open_agent"_s, u"open_grok"_s};
    return ConnectorToolPolicy::filterAllowed(names + ConnectorToolPolicy::enabledToolNames());
}
