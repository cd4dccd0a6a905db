/*
 * Counts and times the frames that the avatar's face draws in a small window. One benchmark takes
 * the frame rate at rest, one expects no frames from a hidden face in each of three styles, and
 * one times the way from a voice level to the next frame. ShownFace holds the platform, the app
 * and the window, and its framesWithin runs the event loop, so waiting and counting are the same
 * call. A benchmark begins with comes(), so that nothing is measured before there is a face.
 */
#include "Avatar/AvatarStage.h"
#include "Notch/AppForQml.h"
#include "Platform/Platform.h"
#include "Settings/AvatarSettings.h"
#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"

#include <QElapsedTimer>
#include <QEventLoop>
#include <QQuickItem>
#include <QQuickView>
#include <QTemporaryDir>
#include <QTimer>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Style = BrillhavenSettings::AvatarStyle;

namespace {

/// The greeting is over.
constexpr auto timeToRest = 14s;

// The style is set once the platform exists and before ShownFace makes its app, so the app starts
// with it.
std::unique_ptr<Platform> platformWith(Style style, const QString &home)
{
    auto platform = Platform::ofThisSystem();
    platform->folders = {.home = home, .data = home, .temporary = home};
    platform->bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1;
    BrillhavenSettings::avatarStyle.set(style);
    return platform;
}

/// The HUD's face in a window of its own.
struct ShownFace
{
    // Members are made in this order and destroyed in reverse: the app needs the platform, and the
    // stage needs both the app and the view's engine.
    QTemporaryDir home;
    std::unique_ptr<Platform> platform;
    AppState app;
    QQuickView view;
    AvatarStage avatars{app, *view.engine(), nullptr};

    explicit ShownFace(Style style) : platform(platformWith(style, home.path()))
    {
        // This, the import path and the initial properties have to be in place before setSource,
        // which creates the QML objects.
        AppForQml::state = &app;
        view.engine()->addImportPath(u"qrc:/"_s);
        view.setInitialProperties({{u"slot"_s, int(AvatarSlot::Hud)}, {u"width"_s, 50}, {u"height"_s, 50}});
        view.setSource(QUrl(u"qrc:/Brillhaven/Avatar/AvatarFace.qml"_s));
        view.setColor(Qt::black);
        view.show();
    }

    bool comes()
    {
        // 120 tries of 250 ms make 30 seconds. The window is black, so a light pixel in its middle
        // means that a face is there.
        for (int tries = 0; tries < 120; ++tries) {
            framesWithin(250ms);
            if (view.grabWindow().pixelColor(25, 25).lightness() > 100)
                return true;
        }
        return false;
    }

    /// Returns early with the `most`th.
    int framesWithin(std::chrono::milliseconds time, int most = INT_MAX)
    {
        int frames = 0;
        QEventLoop loop;
        // The loop is the connection's context, so the connection ends with it and can't count
        // into a variable that is gone.
        QObject::connect(&view, &QQuickView::frameSwapped, &loop, [&] {
            if (++frames == most)
                loop.quit();
        });
        QTimer::singleShot(time, &loop, &QEventLoop::quit);
        loop.exec();
        return frames;
    }
};

void expectNoFrames(benchmark::State &state, ShownFace &face)
{
    int frames = 0;
    for ([[maybe_unused]] auto _ : state)
        frames += face.framesWithin(5s);
    state.counters["frames"] = frames;
    if (frames > 0)
        state.SkipWithError("frames were drawn");
}

/// It blinks and glances, a few frames each.
void avatarAtRest(benchmark::State &state)
{
    ShownFace face(Style::Vrm);
    if (!face.comes())
        return state.SkipWithError("no face came");
    face.framesWithin(timeToRest);
    constexpr auto time = 30s;
    int frames = 0;
    for ([[maybe_unused]] auto _ : state)
        frames += face.framesWithin(time);
    // `time` is in whole seconds, so 45 frames would give 45 / 30 = 1.5.
    state.counters["framesPerSecond"] = double(frames) / double(time.count());
    if (frames == 0)
        state.SkipWithError("the face stands still");
}

void avatarHidden(benchmark::State &state, Style style)
{
    ShownFace face(style);
    face.app.talk()->setStatus(AgentStatus::Speaking);
    if (!face.comes())
        return state.SkipWithError("no face came");
    face.view.rootObject()->setVisible(false);
    // Lets frames that were already under way run out before the counting starts.
    face.framesWithin(1s);
    // A gesture and a full voice level, on top of the speaking set above, give the hidden face
    // every reason to move.
    face.app.talk()->setAvatarAnim(u"waving"_s);
    LiveLipSyncBridge::shared().pushAudioLevel(1);
    expectNoFrames(state, face);
}

/// From a level of the voice to the frame that shows it. The limit is 50 ms.
void avatarLipsFollow(benchmark::State &state)
{
    ShownFace face(Style::Vrm);
    if (!face.comes())
        return state.SkipWithError("no face came");
    face.framesWithin(timeToRest);
    float level = 0;
    for ([[maybe_unused]] auto _ : state) {
        QElapsedTimer time;
        time.start();
        // The level goes to 1, then 0, then 1 again, so each push is a change that the lips can
        // show.
        LiveLipSyncBridge::shared().pushAudioLevel(level = 1 - level);
        face.framesWithin(1s, 1);
        state.SetIterationTime(double(time.nsecsElapsed()) / 1e9);
        // Goes on only after 200 ms without a frame, so that the next round isn't ended by the
        // tail of this movement.
        while (face.framesWithin(200ms) > 0) {
        }
    }
}

} // namespace

BENCHMARK(avatarAtRest)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(avatarHidden, model, Style::Vrm)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(avatarHidden, video, Style::Video)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(avatarHidden, mascot, Style::Mascot)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(avatarLipsFollow)->Iterations(10)->UseManualTime()->Unit(benchmark::kMillisecond);
