#include "App/Settings/SettingsUIState.h"

#include "BackgroundWork.h"
#include "ShownView.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

struct IslandBody : ShownView
{
    IslandBody() { show("Panel/ExpandedBodyStack.qml"_L1, {600, 520}); }
    ~IslandBody() { finishBackgroundWork(app); }
};

} // namespace

/// From the click to the frame that shows the first page, whose files have not been read before. It has 100 ms.
static void openSettingsFirstTime(benchmark::State &state, const QString &tab)
{
    IslandBody shown;
    SettingsUIState::shared().selectTab(tab);
    for (auto _ : state) {
        shown.app.island()->openSettings();
        shown.awaitFrame();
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
