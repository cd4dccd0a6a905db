#pragma once

#include "App/Onboarding/OnboardingSpawnRecipe.h"

#include <QCoroTask>

namespace OnboardingSpawn {

/// Opens the recipe's program, and has a terminal run its command. Answers with a result line; whether the command
/// did well is for the user to see.
[[nodiscard]] QCoro::Task<QString> defaultSpawn(OnboardingSpawnRecipe recipe);

} // namespace OnboardingSpawn
