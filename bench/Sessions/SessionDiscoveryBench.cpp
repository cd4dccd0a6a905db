/*
 * Times the search for sessions in a large generated home: a first scan, a repeated scan with
 * nothing changed, and a plain reading of the same folders to compare the first with. All of them
 * share one home on disk, but each has a platform of its own whose clock can be moved forward.
 * Besides the time they report what the kernel counts for this process, as differences between two
 * readings, so other work in between would distort them.
 */
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Sessions/Discovery/SessionDiscovery.h"

#include "Home/GeneratedHome.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <fstream>

#include <malloc.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// 1,000 sessions with 500 MB of transcripts, 22 of them running, among 500 processes.
struct BusyHome
{
    // Declared first, so that the folder exists before the home is generated in it and is removed
    // only after `generated` is gone.
    QTemporaryDir place;
    GeneratedHome generated{place.path()};

    BusyHome()
    {
        generated.fill({.sessions = 1000, .live = 22, .bytes = 500'000'000});
        // 478 bystanders and the 22 running sessions make the 500 processes.
        generated.startBystanders(478);
    }

    static QString path()
    {
        // Built on the first call and kept until the program ends, so the benchmarks pay only once
        // for writing 500 MB. None of them should change its files, as the later ones would see
        // it.
        static const BusyHome home;
        return home.place.path();
    }
};

// Adds the same amount to the time of day and to the elapsed time, so the two stay in step when a
// benchmark jumps ahead.
struct SkippingClock : SystemClock
{
    Duration skipped = 5s; // no folder is brand new

    QDateTime now() const override { return SystemClock::now().addMSecs(skipped.count()); }
    Duration elapsed() const override { return SystemClock::elapsed() + skipped; }
};

struct BusyDesktop : Platform
{
    BusyDesktop() : Platform(std::make_unique<SkippingClock>())
    {
        folders.home = BusyHome::path();
        processes = std::make_unique<LinuxProcesses>();
    }

    // The cast holds because the constructor installs a SkippingClock; it would break if `clock`
    // were replaced by another kind.
    SkippingClock &time() { return static_cast<SkippingClock &>(*clock); }
};

/// A figure that the kernel keeps of this process.
double figure(const char *file, const std::string &name)
{
    std::ifstream figures(std::string("/proc/self/") + file);
    double value = 0;
    // Goes on word by word to the label, after which the next word is the number: "VmRSS: 2048 kB"
    // gives 2048. If the label is missing, the stream is at its end and the result stays 0.
    for (std::string word; figures >> word && word != name;) {
    }
    figures >> value;
    return value;
}

double bytesRead()
{
    // Counts what read calls return, even if it comes from the page cache and not from the disk.
    return figure("io", "rchar:");
}

// `bytes` is one budget for the whole recursion, and each file takes at most 400,000 from it. With
// 1,000,000 left, three long files bring it to -200,000; after that, folders are still listed but
// no file is read.
void readTails(const QString &folder, double &bytes)
{
    for (const StampedFile &file : StampedFile::list(folder)) {
        if (file.stamp.isFolder)
            readTails(file.path, bytes);
        else if (bytes > 0 && file.path.endsWith(".jsonl"_L1))
            bytes -= double(Files::lastBytes(file.path, 400'000).size());
    }
}

/// The yardstick of a first scan: the same folders, and as many bytes of tails as that reads.
void listAndReadTailsPlainly(benchmark::State &state, ScanScope scope)
{
    const BusyDesktop desktop;
    const double read = bytesRead();
    // One scan outside the timing, just to learn how many bytes the plain reading has to match.
    SessionDiscovery(desktop, {}).scan(scope);
    const double ofScan = bytesRead() - read;
    for (auto _ : state) {
        // A fresh budget for each turn, as the reading uses it up.
        double bytes = ofScan;
        for (const auto folder : {"/.claude/projects"_L1, "/.cursor/projects"_L1, "/.grok/sessions"_L1,
                                  "/.opengrok/sessions"_L1, "/.codex/sessions"_L1, "/.pi/agent/sessions"_L1})
            readTails(desktop.folders.home + folder, bytes);
    }
}

void firstScan(benchmark::State &state, ScanScope scope)
{
    const BusyDesktop desktop;
    // Hands freed memory back to the system first; otherwise the scan could reuse it and its
    // growth would look too small.
    malloc_trim(0);
    std::ofstream("/proc/self/clear_refs") << "5"; // the peak starts anew
    const double memory = figure("status", "VmRSS:");
    const double read = bytesRead();
    // A new SessionDiscovery in each turn, so none can use what an earlier one has remembered.
    for (auto _ : state)
        state.counters["cards"] = double(SessionDiscovery(desktop, {}).scan(scope).size());
    // The kernel gives both figures in kB. The peak covers all turns together, while the bytes
    // read below are an average for each.
    state.counters["peakGrowthMB"] = (figure("status", "VmHWM:") - memory) / 1024;
    state.counters["readMB"] = (bytesRead() - read) / 1e6 / double(state.iterations());
}

/// So far apart that each lists the processes again, and would ask the database.
void unchangedScan(benchmark::State &state, ScanScope scope, Force force)
{
    BusyDesktop desktop;
    // Unlike in `firstScan`, one object serves all turns, and its first scan stays outside the
    // timing.
    SessionDiscovery discovery(desktop, {});
    discovery.scan(scope);
    const double read = bytesRead();
    for (auto _ : state) {
        // Moves only the clock of this platform, so the pause costs no real time.
        desktop.time().skipped += 5s;
        benchmark::DoNotOptimize(discovery.scan(scope, force));
    }
    state.counters["processes"] = discovery.lastScanMetrics().pidCount;
    state.counters["readKB"] = (bytesRead() - read) / 1e3 / double(state.iterations());
}

/// Each scan writes a line to the log.
void aFewTimes(benchmark::internal::Benchmark *benchmark)
{
    benchmark->Iterations(10)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);
}

} // namespace

BENCHMARK_CAPTURE(listAndReadTailsPlainly, live, ScanScope::Live)->Apply(aFewTimes);
BENCHMARK_CAPTURE(firstScan, live, ScanScope::Live)->Apply(aFewTimes);
BENCHMARK_CAPTURE(listAndReadTailsPlainly, lookup, ScanScope::Lookup)->Apply(aFewTimes);
BENCHMARK_CAPTURE(firstScan, lookup, ScanScope::Lookup)->Apply(aFewTimes);
BENCHMARK_CAPTURE(unchangedScan, live, ScanScope::Live, Force::No)->Apply(aFewTimes);
BENCHMARK_CAPTURE(unchangedScan, lookup, ScanScope::Lookup, Force::No)->Apply(aFewTimes);
BENCHMARK_CAPTURE(unchangedScan, forced, ScanScope::Live, Force::Yes)->Apply(aFewTimes);
