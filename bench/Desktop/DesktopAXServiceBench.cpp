/*
 * Times an accessibility snapshot of 500 controls in another program, read through AT-SPI.
 * ControlsDesk starts that program and presents it as the frontmost application on a single
 * made-up screen, so the result doesn't hang on what the desktop has in front. The benchmark may
 * run only after isReady has seen a first button.
 */
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QProcess>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Gives the same application at each call. Its pid is filled in by isReady once the program is
// started.
struct OneApplication : Applications
{
    std::optional<RunningApplication> frontmost() const override { return application; }
    RunningApplication application;
};

struct OneScreen : Screens
{
    QList<Screen> all() const override { return {Screen{{}, {0, 0, 1512, 982}, {}, 1, 0, {}, {}}}; }
};

struct ControlsDesk
{
    bool isReady(benchmark::State &state)
    {
        platform.accessibility = std::make_unique<AtSpiAccessibility>(1);
        platform.screens = std::make_unique<OneScreen>();
        program.start(QCoreApplication::applicationDirPath() + "/ManyControls"_L1, {});
        auto applications = std::make_unique<OneApplication>();
        applications->application.pid = int(program.processId());
        platform.applications = std::move(applications);
        // The program needs time to appear on the accessibility bus. One label is enough to show
        // that it can be read, so no more are asked for.
        const bool isUp =
            holdsWithin(10s, [] { return QCoro::waitFor(DesktopAXService::buttonLabels({}, 1)).size() == 1; });
        if (!isUp)
            state.SkipWithError("needs the desktop of scripts/shielded");
        return isUp;
    }
    ~ControlsDesk()
    {
        program.kill();
        // Waits for the killed program to be gone, so that QProcess isn't destroyed with a running
        // child.
        program.waitForFinished();
    }

    Platform platform{std::make_unique<SystemClock>()};
    QProcess program;
};

} // namespace

/// Should stay under 500 ms. The processor time is the main thread's share.
static void snapshotOf500Controls(benchmark::State &state)
{
    ControlsDesk desk;
    if (!desk.isReady(state))
        return;
    for (auto _ : state) {
        if (QCoro::waitFor(DesktopAXService::snapshot({.maxNodes = 500})).nodes.size() != 500)
            state.SkipWithError("controls are missing");
    }
}
BENCHMARK(snapshotOf500Controls)->Unit(benchmark::kMillisecond)->Iterations(3);
