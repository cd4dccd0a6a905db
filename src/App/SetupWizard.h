#pragma once

#include "App/Onboarding/OnboardingCoordinator.h"

class AppState;

/// The two ways into the setup.
namespace SetupWizard {

/// For the launch: unless it is finished or was put off.
void presentOnboardingIfNeeded(AppState &app);
/// For the settings, which it closes.
void presentSetupWizard(AppState &app, OnboardingCoordinator::Path path);

} // namespace SetupWizard
