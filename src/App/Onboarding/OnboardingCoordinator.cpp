#include "App/Onboarding/OnboardingCoordinator.h"

#include "Platform/Platform.h"

OnboardingCoordinator &OnboardingCoordinator::shared()
{
    return Platform::current().shared<OnboardingCoordinator>();
}

void OnboardingCoordinator::markDrillComplete(TutorialDrill drill)
{
    if (drill == TutorialDrill::Sessions)
        setIsSessionsDrillActive(false);
}

#include "moc_OnboardingCoordinator.cpp"
