/*
 * Measures how long it takes to read one utterance for everything a turn asks of it. Each pass
 * builds a fresh SkillContext and hands it, its command or the raw text to six checks in a row,
 * and their sum is what is timed. The two captures differ only in the length of the text, so a
 * check that slows down badly on long input shows up in the second.
 */
#include "Agent/Digest/DigestWalkthroughCommands.h"
#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Agent/Verifier/WorkVerifier.h"
#include "App/Turn/TurnTextPolicy.h"
#include "Errands/Schedule/SpokenSchedulePolicy.h"
#include "Hands/HandsRuntime.h"

#include "TestPlatform.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

static void readAll(benchmark::State &state, const QString &said)
{
    // Made outside the loop, so its set-up is not timed.
    const TestPlatform platform;
    for (auto _ : state) {
        const SkillContext context{said};
        // DoNotOptimize keeps the compiler from dropping calls whose results nobody uses.
        benchmark::DoNotOptimize(SpokenSchedulePolicy::parse(context.command, platform.clock->now()));
        benchmark::DoNotOptimize(TurnTextPolicy::looksLikeHostHardwareQuery(context.command));
        benchmark::DoNotOptimize(DigestWalkthroughCommands::parse(context.command));
        benchmark::DoNotOptimize(WorkVerifier::userAskedToVerify(context.command));
        benchmark::DoNotOptimize(HandsRuntime::shared().match(context));
        benchmark::DoNotOptimize(OrchestratorIntentPolicy::classify(said));
    }
}

/// All that a turn wants to know of thirty words. At most 1 ms.
BENCHMARK_CAPTURE(readAll, sentence,
                  u"Could you remind the team in our notes that the flight search of the ledger still shows the wrong "
                  "timer on my computer, and open the page of the project, please?"_s)
    ->Unit(benchmark::kMicrosecond);

/// The same of a pasted file of 100 kB.
BENCHMARK_CAPTURE(
    readAll, pastedFile,
    "What does this do?\n"_L1
        + u"    if (flight.day < today) remind(note, timer.minutes); // \"open the page\"\n"_s.repeated(1400))
    ->Unit(benchmark::kMicrosecond);
