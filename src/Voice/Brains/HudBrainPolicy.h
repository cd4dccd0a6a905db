#pragma once

#include "Voice/Brains/OrchestratorBrainScope.h"

/// The companion's own brain, and how it is named.
namespace HudBrainPolicy {

QString shortModelName(const QString &model);
/// A server's address, which may hold a password, as it is shown.
QString shownAddress(const QString &address);
/// Such as "HUD sol · ChatGPT". `authLabel` is the status line of the OpenAI credential.
QString statusLabel(const OrchestratorBrainScope::Snapshot &snapshot, bool sharedBrain, const QString &authLabel);

/// Whether `model`, which the user's server lacks, was only guessed by a former version for the companion's own brain.
/// If so, it is no longer the chosen one.
bool forgetGuessedModel(const QString &model);

} // namespace HudBrainPolicy
