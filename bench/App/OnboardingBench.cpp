#include "App/OnboardingWiring.h"
#include "App/AppState.h"
#include "App/Onboarding/OnboardingCoordinator.h"

#include "BackgroundWork.h"
#include "TestPlatform.h"

#include <benchmark/benchmark.h>

/// All that a finished setup adds to the launch.
static void launchAfterSetup(benchmark::State &state)
{
    TestPlatform platform;
    AppState app;
    OnboardingCoordinator::shared().finish();
    for (auto _ : state)
        OnboardingWiring(app).scheduleOnboardingPresentation();
    finishBackgroundWork(app);
}
BENCHMARK(launchAfterSetup)->Unit(benchmark::kMicrosecond);

/// What the window's thread does for the start and the check of a provider. The probes run elsewhere.
static void startSetupAndCheckProvider(benchmark::State &state)
{
    TestPlatform platform;
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
    for (auto _ : state) {
        onboarding.start(Force::Yes, OnboardingCoordinator::Path::Full);
        onboarding.setProviderID(QStringLiteral("grok"));
        onboarding.testProvider();
        state.PauseTiming();
        finishBackgroundWork(onboarding);
        state.ResumeTiming();
    }
}
BENCHMARK(startSetupAndCheckProvider)->Unit(benchmark::kMicrosecond)->Iterations(200);
