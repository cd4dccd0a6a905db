/*
 * Opens the setup window through the shared coordinator, either when the setup is still due or on
 * request with a forced start.
 */
#include "App/Onboarding/SetupWizard.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"

void SetupWizard::presentOnboardingIfNeeded(AppState &app)
{
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
    if (!onboarding.isPresented())
        onboarding.start(Force::No, OnboardingCoordinator::Path::Default);
    // An unforced start can leave nothing presented; the island and the window are then left
    // alone.
    if (!onboarding.isPresented())
        return;
    app.island()->userCollapsedIsland = false;
    onboarding.showWindow();
    app.island()->minimizeIsland(IslandHoverExpandPolicy::MinimizeReason::OnboardingShown);
}

void SetupWizard::presentSetupWizard(AppState &app, OnboardingCoordinator::Path path)
{
    app.island()->userCollapsedIsland = false;
    app.island()->setShowSettings(false);
    OnboardingCoordinator::shared().start(Force::Yes, path);
    OnboardingCoordinator::shared().showWindow();
}
