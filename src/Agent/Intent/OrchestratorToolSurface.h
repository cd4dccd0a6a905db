#pragma once

#include "Agent/Intent/TurnIntent.h"

#include <QSet>

/// The tools that the brain gets to see in a turn.
namespace OrchestratorToolSurface {

/// With the tools of the connectors that are on. `justUsed` are those that the last turn has used: they and their like
/// stay.
QSet<QString> allowedToolNames(const TurnIntent &intent, const QStringList &justUsed = {});

} // namespace OrchestratorToolSurface
