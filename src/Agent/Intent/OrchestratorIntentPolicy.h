#pragma once

#include "Agent/Intent/OrchestratorRoute.h"
#include "Agent/Intent/TurnIntent.h"
#include "Errands/Travel/TravelBrief.h"
#include "Language/Utterance.h"

/// What a text asks for and how it is answered, by phrases alone.
namespace OrchestratorIntentPolicy {

struct Context
{
    TravelBrief trip = {}; ///< the one that is being planned
    QStringList projects = {}; ///< those of the sessions
    QString questionBefore = {}; ///< of the same conversation
    QStringList programs = {}; ///< the names of those that have windows
};
/// A message of several lines, or a long one, may be a pasted mail: only a brain can tell what the user wants of it.
/// What begins with "note:" may be as long as it likes.
bool mayBeShortcut(const QString &message);
TurnIntent classify(const Utterance &said, const Context &context = {});
QList<ActionHint> detectActions(const Utterance &said);
/// Not "make me a landing page": that may be for the answer as well.
bool tellsAgent(const Utterance &said);
bool saysGoAhead(const Utterance &said);
QStringList explicitToolNamesMentioned(const Utterance &said);

struct Conditions
{
    bool superFast = false;
    bool thinHotBrief = false;
};
OrchestratorRoute route(const TurnIntent &intent, Conditions conditions);
bool shouldAttachContentSeed(const TurnIntent &intent, OrchestratorRoute route);

} // namespace OrchestratorIntentPolicy
