#pragma once

#include "Agent/Intent/TurnIntent.h"

#include <QSet>

/// The tools that the brain gets to see in a turn.
namespace OrchestratorToolSurface {

/// With those of the connectors that are on, and without those of the others. Those that the last turn has used, and
/// their like, stay.
QSet<QString> allowedToolNames(const TurnIntent &intent, const QStringList &justUsed = {});

} // namespace OrchestratorToolSurface
