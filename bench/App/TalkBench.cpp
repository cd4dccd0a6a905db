/*
 * Times one spoken turn of the app, with a played microphone, speaker, brain and speech server
 * around it. Both benchmarks run the same loop in timeTalk, and Stretch says which part of a round
 * is reported: release to sound, or press to silence. A round starts with push-to-talk already
 * held, and the press that silences its answer also opens the recording of the next round. So the
 * order of the calls in the loop can't be changed without breaking the turn that follows.
 */
#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"
#include "Voice/Engines/Viridu/ViriduService.h"

#include "BackgroundWork.h"
#include "FakeMicrophone.h"
#include "FakeSpeaker.h"
#include "ScriptedBrain.h"
#include "SpeechServer.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// A real worker process, which answers at once.
struct QuickEar : SpeechEngines
{
    QCoro::Task<> warm(EngineChoice) override { return service.warm(); }
    QCoro::Task<Transcription> transcribe(EngineChoice choice, QString path, DictationMode mode,
                                          std::stop_token stop) override
    {
        return service.transcribe(path, mode, choice.language, stop);
    }

    // The worker speaks in lines of JSON: one to say that it is ready, then the same text for each
    // line it reads, whatever that asks. It ends when its input is closed.
    const QString script = uR"(echo '{"ok":true,"event":"ready"}'
        while read -r _; do echo '{"ok":true,"text":"why is the sky blue"}'; done)"_s;
    ViriduService service{{.launchOverride = STTWorkerLaunch{u"/bin/bash"_s, {u"-c"_s, script}}}};
};

bool runUntil(const std::function<bool()> &condition, std::chrono::milliseconds limit = 10s)
{
    // The tick wakes the loop every millisecond. Without it, WaitForMoreEvents could sleep past
    // the limit, or past a condition that came true without an event.
    QTimer tick;
    tick.start(1ms);
    for (const QDeadlineTimer end(limit); !condition() && !end.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // Asked once more, so a condition that comes true just at the limit still counts.
    return condition();
}

enum class Stretch { ReleaseToSound, PressToSilence };

/// Three seconds of speech. The sound counts from when the speaker has it.
void timeTalk(benchmark::State &state, Stretch stretch)
{
    if (!qEnvironmentVariableIsSet("SHIELDED"))
        return state.SkipWithError("needs the desktop of scripts/shielded");
    const QTemporaryDir place;
    const auto platform = Platform::ofThisSystem();
    platform->folders = {.home = place.path(), .data = place.path(), .temporary = place.path()};
    platform->permissions = std::make_unique<Permissions>();
    // The platform owns the fake, and the reference is good for as long as the platform lives.
    auto &microphone = static_cast<FakeMicrophone &>(*(platform->microphone = std::make_unique<FakeMicrophone>()));
    auto &speaker = static_cast<FakeSpeaker &>(*(platform->speaker = std::make_unique<FakeSpeaker>()));
    speaker.isHeld = true;
    SpeechServer speech;
    QList<TestAnswer> answers; // each its own, so that no sound comes from a cache
    for (int turn = 0; turn < 100; ++turn)
        answers << Brain::says({u"SPEAK: Light scatters, reason %1.\nCHAT:\nShort waves scatter most."_s.arg(turn)});
    const TestServer brain(answers);
    Brain::choose(brain);

    AppState app;
    TalkState &talk = *app.talk();
    DictationController::shared().setEngines(std::make_shared<QuickEar>());
    talk.start();
    talk.beginPushToTalk(TalkSurface::Island);
    for (auto _ : state) {
        microphone.hearTone(3);
        // The condition is never true, so this simply handles events for 300 ms before the key is
        // let go.
        runUntil([] { return false; }, 300ms);
        QElapsedTimer watch;
        watch.start();
        // The check below also empties the list of spoken texts, so a later round can't pass on
        // the words of this one.
        talk.endPushToTalk();
        // An excuse, or the system's voice, would be a sound too.
        if (!runUntil([&] { return speaker.isPlaying(); })
            || !std::exchange(speech.texts, {}).join(u' ').contains(u"Light scatters")) {
            state.SkipWithError("the brain's answer was not spoken");
            break;
        }
        if (stretch == Stretch::ReleaseToSound)
            state.SetIterationTime(double(watch.nsecsElapsed()) / 1e9);
        watch.start();
        talk.beginPushToTalk(TalkSurface::Island);
        // Nothing is reported if the sound never stops, but the round then counts with the full
        // ten seconds of the limit.
        runUntil([&] { return !speaker.isPlaying(); });
        if (stretch == Stretch::PressToSilence)
            state.SetIterationTime(double(watch.nsecsElapsed()) / 1e9);
    }
    // Reached after a break as well, so the talk is stopped and its background work done before
    // the fakes go.
    talk.stop();
    finishBackgroundWork(app);
}

} // namespace

/// Should stay under 250 ms.
static void talkReleaseToTheFirstSound(benchmark::State &state)
{
    timeTalk(state, Stretch::ReleaseToSound);
}
BENCHMARK(talkReleaseToTheFirstSound)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

/// Should stay under 50 ms.
static void talkPressToSilence(benchmark::State &state)
{
    timeTalk(state, Stretch::PressToSilence);
}
BENCHMARK(talkPressToSilence)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();
