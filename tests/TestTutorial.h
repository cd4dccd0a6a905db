#pragma once

#include "App/Onboarding/OnboardingCoordinator.h"

/// Puts the setup at a drill of its tutorial, without the looks that its start would take.
inline OnboardingCoordinator &showDrill(TutorialDrill drill)
{
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
    onboarding.setStep(OnboardingStep::Tutorial);
    onboarding.setCompletedDrills({});
    onboarding.setTutorialDrill(drill);
    onboarding.setIsPresented(true);
    return onboarding;
}
