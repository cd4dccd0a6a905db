#include "Platform/Linux/SystemClock.h"
#include "Voice/Hearing/AudioCaptureService.h"

#include "TestSoundServer.h"

#include <QEventLoop>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <thread>

using namespace std::chrono_literals;

/// From the start of a capture to its first sample, on a real sound server; at most 100 ms.
static void captureFirstSample(benchmark::State &state, bool connectsAnew, bool voiceIsolation)
{
    TestSoundServer server;
    if (!qEnvironmentVariableIsSet("SHIELDED") || !server.start(TestSoundServer::Pieces::Usual))
        return state.SkipWithError("no sound server");
    Platform platform(std::make_unique<SystemClock>());
    server.installIn(platform);
    AudioCaptureService audio(platform);
    QEventLoop loop;
    audio.onCaptureReady = [&loop] { loop.exit(0); };
    audio.onInterrupted = [&loop](const AudioCaptureError &) { loop.exit(1); };
    QTimer::singleShot(60s, &loop, [&loop] { loop.exit(1); });

    double fastest = std::numeric_limits<double>::max();
    for (auto _ : state) {
        if (!audio.start({.voiceIsolation = voiceIsolation}) || loop.exec() != 0)
            return state.SkipWithError("nothing was heard");
        state.PauseTiming();
        fastest = std::min(fastest, audio.startupTrace.timings()[u"firstBufferMs"].toDouble());
        audio.cancel();
        if (connectsAnew)
            server.installIn(platform);
        std::this_thread::sleep_for(100ms);
        state.ResumeTiming();
    }
    state.counters["fastest_ms"] = fastest;
}
#define CAPTURE_BENCHMARK(name, ...)                         \
    BENCHMARK_CAPTURE(captureFirstSample, name, __VA_ARGS__) \
        ->Iterations(10)                                     \
        ->UseRealTime()                                      \
        ->Unit(benchmark::kMillisecond)
CAPTURE_BENCHMARK(firstPress, true, false);
CAPTURE_BENCHMARK(laterPress, false, false);
CAPTURE_BENCHMARK(isolated, false, true);
