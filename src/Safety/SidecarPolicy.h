#pragma once

#include "Language/TurnAnswer.h"

/// Work that belongs in an agent's window: what the user is told, and why a tool leaves it.
namespace SidecarPolicy {

TurnAnswer deepRunAnswer();
QString refuseDeepRun(const QString &taskPreview);

} // namespace SidecarPolicy
