#pragma once

#include "Voice/Talk/WholeCommand.h"

/// Tests on the words of a turn.
namespace TurnTextPolicy {

// Notes of the program, which a brain would take for its own former answers.
bool isToolUnlockBanner(const QString &text);
bool isVerificationFailOnly(const QString &text);

/// About this machine itself, not about what to run on it.
bool looksLikeHostHardwareQuery(const WholeCommand &command);

/// Whether the request names no subject of its own: "walk me through this", but not "walk me through a rebase".
/// The user may call the assistant by its name.
bool fitsAShortcut(const QString &text, const QString &assistantName);

/// The status line while that skill runs.
QString skillStatus(const QString &skillId);

} // namespace TurnTextPolicy
