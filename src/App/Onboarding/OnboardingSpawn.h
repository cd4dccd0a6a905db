#pragma once

#include "App/Onboarding/OnboardingSpawnRecipe.h"

#include <QCoroTask>

namespace OnboardingSpawn {

struct Outcome
{
    bool isStarted = false;
    QString line; ///< for the user
};

/// Opens the recipe's program, and has a terminal run its command. The user judges the command's output.
[[nodiscard]] QCoro::Task<Outcome> defaultSpawn(OnboardingSpawnRecipe recipe);

} // namespace OnboardingSpawn
