/*
 * Times dictation through the app's own controller, with a fake microphone, a shell script as
 * speech worker and a real xterm as target. The worker answers each request with the moment it
 * read it, so the text that reaches the terminal also tells when the request came. Both benchmarks
 * run the same function and differ only in the stretch they report. Without the shielded desktop
 * or xterm they stop with an error.
 */
#include "App/AppState.h"
#include "Dictation/DictationController.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Notch/AppForQml.h"
#include "Notch/Dictation/OverlayController.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Linux/Desktop/DesktopApplications.h"
#include "Platform/Platform.h"
#include "Voice/Engines/Viridu/ViriduService.h"

#include "BackgroundWork.h"
#include "FakeMicrophone.h"
#include "Platform/TestTerminal.h"

#include <QDeadlineTimer>
#include <QTemporaryDir>
#include <QTimer>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Its worker hears, at once, the time of the request.
struct Stopwatch : SpeechEngines
{
    QCoro::Task<> warm(EngineChoice) override { return service.warm(); }
    QCoro::Task<Transcription> transcribe(EngineChoice choice, QString path, DictationMode mode,
                                          std::stop_token stop) override
    {
        // Only the language of the choice is passed on; whatever the engine, the one service below
        // answers.
        return service.transcribe(path, mode, choice.language, stop);
    }

    // EPOCHREALTIME has seconds with six decimals. Without its point or comma it reads as
    // microseconds: 1700000000.123456 becomes 1700000000123456.
    const QString script = uR"(echo '{"ok":true,"event":"ready"}'
        while read -r _; do echo "{\"ok\":true,\"text\":\"${EPOCHREALTIME/[.,]/}\"}"; done)"_s;
    ViriduService service{{.launchOverride = STTWorkerLaunch{u"/bin/bash"_s, {u"-c"_s, script}}}};
};

double secondsNow()
{
    // The system clock, as the figure is set against the script's time since the epoch; a steady
    // clock has another zero.
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

bool runUntil(const std::function<bool()> &condition, std::chrono::milliseconds limit = 10s)
{
    // Wakes the wait below each millisecond, so condition and limit are checked even when nothing
    // else happens. It also bounds how finely an arrival can be timed.
    QTimer tick;
    tick.start(1ms);
    for (const QDeadlineTimer end(limit); !condition() && !end.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return condition();
}

enum class Stretch { ReleaseToRequest, AnswerToText };

/// Ten seconds of speech into an xterm, with the overlay on screen.
void timeDictation(benchmark::State &state, Stretch stretch)
{
    if (!qEnvironmentVariableIsSet("SHIELDED"))
        return state.SkipWithError("needs the desktop of scripts/shielded");
    // Declared before all that writes into it, so it is removed last.
    const QTemporaryDir place;
    const auto platform = Platform::ofThisSystem();
    platform->folders = {.home = place.path(), .data = place.path(), .temporary = place.path()};
    platform->applications = std::make_unique<DesktopApplications>( // the table says that xterm is a terminal
        *platform,
        QCoreApplication::applicationDirPath() + "/../src/Brillhaven_Brillhaven.bundle/applications.json"_L1);
    platform->permissions = std::make_unique<Permissions>();
    // The platform owns the microphone; this reference only serves to feed it sound.
    auto &microphone = static_cast<FakeMicrophone &>(*(platform->microphone = std::make_unique<FakeMicrophone>()));
    const TestXterm target(place.filePath(u"target"_s));
    const auto isTarget = [&](const DesktopWindow &window) {
        return window.ownerPid == target.process.processId() && window.id == platform->windows->active();
    };
    // A started process is not enough: its window must be listed and active before the first
    // recording.
    if (!runUntil([&] { return target.pid() && std::ranges::any_of(platform->windows->all(), isTarget); }))
        return state.SkipWithError("needs xterm");

    AppState app;
    AppForQml::state = &app;
    DictationController &dictation = DictationController::shared();
    dictation.setEngines(std::make_shared<Stopwatch>());
    const OverlayController overlay(dictation, *app.island());
    dictation.bootstrap();

    for (auto _ : state) {
        dictation.startDictation();
        microphone.hearTone(10);
        // A condition that is never true makes this a plain wait that still handles events.
        runUntil([] { return false; }, 300ms);
        // What earlier rounds typed is still in there, so only what follows this position counts.
        const qsizetype before = target.got().size();
        const double released = secondsNow();
        dictation.stopDictationAndTranscribe();
        if (!runUntil([&] { return target.got().size() >= before + 16; })) { // as many digits has the time
            state.SkipWithError("the text did not arrive");
            break;
        }
        const double arrived = secondsNow();
        const double asked = target.got().mid(before).trimmed().toDouble() / 1e6;
        // Released at 100.000 s, asked at 100.012 and arrived at 100.080, this gives 12 ms for the
        // first stretch and 68 ms for the second.
        state.SetIterationTime(stretch == Stretch::ReleaseToRequest ? asked - released : arrived - asked);
        // The next round starts a new dictation, so this one has to be over.
        runUntil([&] { return dictation.phase() == DictationPhase::Idle; });
    }
    // The controller is shared and outlives this function, so its work must end while the app and
    // the platform still exist.
    dictation.shutDown();
    finishBackgroundWork(dictation);
}

} // namespace

/// Should stay under 20 ms.
static void dictationReleaseToTheWorkersRequest(benchmark::State &state)
{
    timeDictation(state, Stretch::ReleaseToRequest);
}
// With manual time, the 300 ms of recording and the wait for idle stay out of the result.
BENCHMARK(dictationReleaseToTheWorkersRequest)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

/// Should stay under 100 ms, of which 30 are a wait for the terminal.
static void dictationAnswerToTheTextInTheTarget(benchmark::State &state)
{
    timeDictation(state, Stretch::AnswerToText);
}
BENCHMARK(dictationAnswerToTheTextInTheTarget)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();
