#include "Platform/Files.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Platform.h"
#include "Sessions/Discovery/SessionDiscovery.h"

#include "Home/GeneratedHome.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <fstream>

#include <malloc.h>

using namespace Qt::StringLiterals;

namespace {

/// 1,000 sessions with 500 MB of transcripts, 22 of them running, among 500 processes.
struct BusyHome
{
    QTemporaryDir place;
    GeneratedHome generated{place.path()};

    BusyHome()
    {
        generated.fill({.sessions = 1000, .live = 22, .bytes = 500'000'000});
        generated.startBystanders(478);
    }

    static QString path()
    {
        static const BusyHome home;
        return home.place.path();
    }
};

struct BusyDesktop : Platform
{
    BusyDesktop() : Platform(std::make_unique<SystemClock>())
    {
        folders.home = BusyHome::path();
        processes = std::make_unique<LinuxProcesses>();
    }
};

/// A figure that the kernel keeps of this process.
double figure(const char *file, const std::string &name)
{
    std::ifstream figures(std::string("/proc/self/") + file);
    double value = 0;
    for (std::string word; figures >> word && word != name;) {
    }
    figures >> value;
    return value;
}

void readTails(const QString &folder)
{
    for (const StampedFile &file : StampedFile::list(folder)) {
        if (file.stamp.isFolder)
            readTails(file.path);
        else if (file.path.endsWith(".jsonl"_L1))
            benchmark::DoNotOptimize(Files::lastBytes(file.path, 400'000));
    }
}

/// The yardstick of a first scan: the same folders, and the longest tail that a scan reads of a transcript.
void listAndReadTailsPlainly(benchmark::State &state)
{
    const QString home = BusyHome::path();
    for (auto _ : state) {
        for (const auto folder : {"/.claude/projects"_L1, "/.cursor/projects"_L1, "/.grok/sessions"_L1,
                                  "/.opengrok/sessions"_L1, "/.codex/sessions"_L1, "/.pi/agent/sessions"_L1})
            readTails(home + folder);
    }
}

void firstScan(benchmark::State &state, ScanScope scope)
{
    const BusyDesktop desktop;
    malloc_trim(0);
    std::ofstream("/proc/self/clear_refs") << "5"; // the peak starts anew
    const double memory = figure("status", "VmRSS:");
    const double read = figure("io", "rchar:");
    for (auto _ : state)
        state.counters["cards"] = double(SessionDiscovery(desktop, {}).scan(scope).size());
    state.counters["peakGrowthMB"] = (figure("status", "VmHWM:") - memory) / 1024;
    state.counters["readMB"] = (figure("io", "rchar:") - read) / 1e6 / double(state.iterations());
}

/// With force, so that the processes are read as they are when scans lie far apart.
void unchangedScan(benchmark::State &state, ScanScope scope)
{
    const BusyDesktop desktop;
    SessionDiscovery discovery(desktop, {});
    discovery.scan(scope);
    const double read = figure("io", "rchar:");
    for (auto _ : state)
        benchmark::DoNotOptimize(discovery.scan(scope, SessionDiscovery::Force::Yes));
    state.counters["processes"] = discovery.lastScanMetrics().pidCount;
    state.counters["readKB"] = (figure("io", "rchar:") - read) / 1e3 / double(state.iterations());
}

/// Each scan writes a line to the log.
void aFewTimes(benchmark::internal::Benchmark *benchmark)
{
    benchmark->Iterations(10)->UseRealTime()->Unit(benchmark::kMillisecond);
}

} // namespace

BENCHMARK(listAndReadTailsPlainly)->Apply(aFewTimes);
BENCHMARK_CAPTURE(firstScan, live, ScanScope::Live)->Apply(aFewTimes);
BENCHMARK_CAPTURE(firstScan, lookup, ScanScope::Lookup)->Apply(aFewTimes);
BENCHMARK_CAPTURE(unchangedScan, live, ScanScope::Live)->Apply(aFewTimes);
BENCHMARK_CAPTURE(unchangedScan, lookup, ScanScope::Lookup)->Apply(aFewTimes);
