#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "App/Turn/TurnTextPolicy.h"
#include "Errands/Schedule/SpokenSchedulePolicy.h"
#include "Hands/HandsRuntime.h"

#include "TestPlatform.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

/// All that a turn wants to know of thirty words. At most 1 ms.
static void readSentence(benchmark::State &state)
{
    const TestPlatform platform;
    const QString said =
        u"Could you remind the team in our notes that the flight search of the ledger still shows the wrong "
        "timer on my computer, and open the page of the project, please?"_s;
    for (auto _ : state) {
        const SkillContext context{said};
        benchmark::DoNotOptimize(SpokenSchedulePolicy::parse(context.command, platform.clock->now()));
        benchmark::DoNotOptimize(TurnTextPolicy::fitsAShortcut(context.command));
        benchmark::DoNotOptimize(HandsRuntime::shared().match(context));
        benchmark::DoNotOptimize(OrchestratorIntentPolicy::classify(said));
    }
}
BENCHMARK(readSentence)->Unit(benchmark::kMicrosecond);
