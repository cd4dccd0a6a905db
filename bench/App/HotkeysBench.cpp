/*
 * Measures the time from a key's release at the X server to the callback that ends push-to-talk.
 * One connection plays the keyboard through XTEST, while XKeys listens on another for both hotkey
 * monitors. The press and the step into the recording phase are done with the timer paused.
 */
#include "App/Hotkeys/HudTalkHotkeyMonitor.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Linux/X11/XKeys.h"
#include "Platform/Platform.h"

#include <QCoreApplication>

#include <benchmark/benchmark.h>
#include <xcb/xtest.h>

/// From a key that another program sends to the X server, to the call that ends the hold.
static void keyEventToEffect(benchmark::State &state)
{
    constexpr quint8 rightSuper = 134;
    const Platform platform(std::make_unique<SystemClock>());
    const XConnection keyboard;
    if (!keyboard.isOpen())
        return state.SkipWithError("no display");
    XKeys keys(std::make_shared<XConnection>(), *platform.clock);
    TalkHotkeyMonitor talk(keys, *platform.clock);
    HudTalkHotkeyMonitor hud(keys, *platform.clock);
    bool isTalking = false;
    talk.onPushToTalkEnd = [&] { isTalking = false; };
    talk.start();
    hud.start();

    // xcb keeps requests in a buffer, so without the flush the key might never be sent and the
    // loop, which has no time limit, would wait on.
    const auto send = [&](quint8 stroke, const auto &hasArrived) {
        xcb_test_fake_input(keyboard.xcb(), stroke, rightSuper, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        xcb_flush(keyboard.xcb());
        while (!hasArrived())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    };
    for (auto _ : state) {
        state.PauseTiming();
        send(XCB_KEY_PRESS, [&] { return keys.isDown(Key::rightCommand); });
        talk.machine.phase = TalkHotkeyMachine::Phase::HoldRecording; // as after the debounce
        isTalking = true;
        state.ResumeTiming();
        send(XCB_KEY_RELEASE, [&] { return !isTalking; });
    }
}
BENCHMARK(keyEventToEffect)->Unit(benchmark::kMicrosecond)->UseRealTime()->Iterations(1000);
