#pragma once

#include "Language/TurnAnswer.h"

#include <optional>

/// Recognizers hear "Grok" as "rock", and an order for "rock" could reach the wrong agent.
namespace PhraseClarifyPolicy {

/// Asks whether Grok was meant, if "rock" or the like stands where only an agent's name makes sense.
std::optional<TurnAnswer> question(const QString &heard);

} // namespace PhraseClarifyPolicy
