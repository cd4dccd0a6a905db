#pragma once

#include "Voice/Brains/OrchestratorBrainScope.h"

/// How the companion names its brain.
namespace HudBrainPolicy {

QString shortModelName(const QString &model);
/// Such as "HUD sol · ChatGPT". `authLabel` is the status line of the OpenAI credential.
QString statusLabel(const OrchestratorBrainScope::Snapshot &snapshot, bool sharedBrain, const QString &authLabel);

} // namespace HudBrainPolicy
