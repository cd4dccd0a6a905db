#pragma once

#include "App/Onboarding/OnboardingCoordinator.h"

class AppState;

/// Opens the first-run setup.
namespace SetupWizard {

/// At launch: does nothing if the setup is finished or was put off.
void presentOnboardingIfNeeded(AppState &app);
/// From the settings, which close.
void presentSetupWizard(AppState &app, OnboardingCoordinator::Path path);

} // namespace SetupWizard
