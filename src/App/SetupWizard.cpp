#include "App/SetupWizard.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"

/// The open island lies above every window and would cover the top of the setup, so it closes.
static void bringToFront(AppState &app)
{
    OnboardingCoordinator::shared().showWindow();
    app.island()->minimizeIsland(IslandHoverExpandPolicy::MinimizeReason::OnboardingShown);
}

void SetupWizard::presentOnboardingIfNeeded(AppState &app)
{
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
    if (!onboarding.isPresented())
        onboarding.start(Force::No, OnboardingCoordinator::Path::Default);
    if (onboarding.isPresented())
        bringToFront(app);
}

void SetupWizard::presentSetupWizard(AppState &app, OnboardingCoordinator::Path path)
{
    app.island()->setShowSettings(false);
    OnboardingCoordinator::shared().start(Force::Yes, path);
    bringToFront(app);
}
