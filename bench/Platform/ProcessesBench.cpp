/*
 * Times one pass over all processes, which lists their ids and then asks for the executable of
 * each.
 */
#include "Platform/Linux/LinuxProcesses.h"

#include <benchmark/benchmark.h>

/// What a scan for sessions begins with.
static void listExecutables(benchmark::State &state)
{
    const LinuxProcesses processes;
    qsizetype count = 0;
    for (auto _ : state) {
        const QList<int> ids = processes.all();
        count = ids.size();
        for (const int id : ids)
            benchmark::DoNotOptimize(processes.executable(id));
    }
    // The time grows with the number of processes, so the count of the last pass is reported
    // beside it.
    state.counters["processes"] = double(count);
}
BENCHMARK(listExecutables)->Unit(benchmark::kMillisecond);
