#pragma once

#include "Agent/Intent/OrchestratorRoute.h"
#include "Agent/Intent/TurnIntent.h"
#include "Errands/Travel/TravelBrief.h"

/// What a text asks for and how it is answered, by phrases alone.
namespace OrchestratorIntentPolicy {

/// `trip` is the one that is being planned.
TurnIntent classify(const QString &userText, const TravelBrief &trip = {});
/// Of a trimmed text in lower case. An action may come twice.
QList<ActionHint> detectActions(const QString &text);
QStringList explicitToolNamesMentioned(const QString &text);

struct Conditions
{
    bool superFast = false;
    bool thinHotBrief = false;
    bool onlyAboutWork = true; ///< or there is more in the text than a recap, a plan or the transcripts can answer
};
OrchestratorRoute route(const TurnIntent &intent, Conditions conditions);
bool shouldAttachContentSeed(const TurnIntent &intent, OrchestratorRoute route);

} // namespace OrchestratorIntentPolicy
