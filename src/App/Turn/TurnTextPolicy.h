#pragma once

#include "Language/Utterance.h"

/// Tests on the words of a turn.
namespace TurnTextPolicy {

/// About this machine itself, not about what to run on it.
bool looksLikeHostHardwareQuery(const Utterance &said);

/// The status line while that skill runs.
QString skillStatus(const QString &skillId);

} // namespace TurnTextPolicy
