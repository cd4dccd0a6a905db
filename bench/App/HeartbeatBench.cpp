/*
 * Measures how much processor time the main thread needs for one second in the life of the app
 * with sixty sessions. Each beat moves a hand-driven clock on by a second, lets the background
 * work finish, and adds up only the stretches that run on this thread. That sum is handed to the
 * benchmark as its manual time. The first beat after the start lies outside the loop, so the work
 * of starting up is not counted.
 */
#include "App/AppLifecycle.h"
#include "App/AppState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Linux/LinuxHostLoad.h"
#include "Platform/Linux/LinuxProcesses.h"

#include "BackgroundWork.h"
#include "Home/GeneratedHome.h"
#include "TestPlatform.h"

#include <QCoreApplication>

#include <benchmark/benchmark.h>

using namespace std::chrono_literals;

static double threadSeconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// A tick, and taking in what its background work brings. Returns how long the main thread worked, without its waiting.
static double beat(ManualClock &clock, const AppState &app)
{
    double taken = 0;
    const auto timed = [&taken](const auto &work) {
        const double begin = threadSeconds();
        work();
        taken += threadSeconds() - begin;
    };
    timed([&clock] { clock.advance(1s); });
    // Waiting for the background is not timed, only the delivery of what it posts.
    finishBackgroundWork(*app.sessions(), [&timed] { timed([] { QCoreApplication::sendPostedEvents(); }); });
    // With no event loop running, a plain sendPostedEvents holds deferred deletions back, so they
    // are asked for by type.
    timed([] { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); });
    return taken;
}

/// Each second one of the sessions has news. At most 2 ms.
static void heartbeatWithSixtyLiveSessions(benchmark::State &state)
{
    TestPlatform platform;
    platform.processes = std::make_unique<LinuxProcesses>();
    platform.hostLoad = std::make_unique<LinuxHostLoad>();
    platform.time().advance(Clock::Duration(platform.time().now().msecsTo(QDateTime::currentDateTimeUtc())));
    GeneratedHome home(platform.folders.home);
    QList<MadeUpSession> sessions = home.fill({.sessions = 60, .live = 60, .span = 10min});

    AppState app;
    AppLifecycle lifecycle(app);
    lifecycle.start();
    beat(platform.time(), app);
    double slowest = 0;
    qsizetype turn = 0;
    for (auto _ : state) {
        MadeUpSession &session = sessions[turn++ % sessions.size()];
        if (session.tool != MadeUpSession::Tool::OpenCode) { // its database takes a session only once
            session.lastActive = platform.time().now();
            // The turn number makes the answer a new one each time.
            session.answer = QString::number(turn);
            home.add(session);
        }
        const double taken = beat(platform.time(), app);
        state.SetIterationTime(taken);
        // The mean would hide a single slow beat.
        slowest = std::max(slowest, taken);
    }
    state.counters["slowestMs"] = slowest * 1000;
    state.counters["liveCards"] = double(app.sessions()->liveSessionIDs().size());
    lifecycle.stop();
    beat(platform.time(), app);
}
// 180 beats give each of the sixty sessions three turns.
BENCHMARK(heartbeatWithSixtyLiveSessions)->Iterations(180)->UseManualTime()->Unit(benchmark::kMillisecond);
