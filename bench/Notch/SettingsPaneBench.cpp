#include "App/Island/SettingsUIState.h"
#include "Notch/PanelWindowController.h"

#include "BackgroundWork.h"
#include "ShownView.h"

#include <QQmlEngine>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct IslandBody : ShownView
{
    IslandBody() { show("Panel/ExpandedBodyStack.qml"_L1, {600, 520}); }
    ~IslandBody() { finishBackgroundWork(app); }
};

/// The island in its own window, some seconds after the launch, and open.
struct OpenIsland
{
    OpenIsland()
    {
        platform->folders = {.home = place.path(), .data = place.path(), .temporary = place.path()};
        AppForQml::state = &app.emplace();
        engine.emplace().addImportPath(u"qrc:/"_s);
        panel.emplace(*app, *engine).showPanel();
        QCoro::waitFor(pass(2s));
        app->island()->open(IslandState::Opening::Result);
        QCoro::waitFor(pass(1s));
    }
    ~OpenIsland() { finishBackgroundWork(*app); }

    static QCoro::Task<> pass(Clock::Duration time) { co_await Platform::current().clock->sleep(time); }

    QTemporaryDir place;
    std::unique_ptr<Platform> platform = Platform::ofThisSystem();
    std::optional<AppState> app;
    std::optional<QQmlEngine> engine;
    std::optional<PanelWindowController> panel;
};

} // namespace

/// From the click to the frame that shows the first page, whose files have not been read before. It has 100 ms.
/// Most of it is Qt 6.4 copying a font's whole glyph cache for each new glyph: some 15 MB of fresh memory.
static void openSettingsFirstTime(benchmark::State &state, const QString &tab)
{
    if (!qEnvironmentVariableIsSet("SHIELDED"))
        return state.SkipWithError("needs the desktop of scripts/shielded");
    OpenIsland shown;
    SettingsUIState::shared().selectTab(tab);
    for (auto _ : state) {
        shown.app->island()->openSettings();
        ShownView::awaitFrame(*shown.panel->window());
    }
}
BENCHMARK_CAPTURE(openSettingsFirstTime, voice, u"voice"_s)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(openSettingsFirstTime, brain, u"brain"_s)->Iterations(1)->Unit(benchmark::kMillisecond);

/// From the click to the frame that shows the tab. It has 50 ms.
static void changeSettingsTab(benchmark::State &state, const QString &tab)
{
    IslandBody shown;
    shown.app.island()->openSettings();
    for (auto _ : state) {
        state.PauseTiming();
        SettingsUIState::shared().selectTab(u"general"_s);
        shown.awaitFrame();
        finishBackgroundWork(shown.app);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        state.ResumeTiming();
        SettingsUIState::shared().selectTab(tab);
        shown.awaitFrame();
    }
}
BENCHMARK_CAPTURE(changeSettingsTab, voice, u"voice"_s)->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(changeSettingsTab, brain, u"brain"_s)->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(changeSettingsTab, advanced, u"advanced"_s)->Iterations(10)->Unit(benchmark::kMillisecond);
