/*
 * Times reading a setting, writing one, and opening the store, with 300 other values already in
 * it. FullSettings puts a file-backed store in a temporary folder and fills it before the loops
 * begin.
 */
#include "Platform/Linux/FilePreferences.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

/// The settings of somebody who has changed them all.
struct FullSettings
{
    FullSettings()
    {
        platform.preferences = std::make_unique<FilePreferences>(folder.path());
        for (int i = 0; i < 300; ++i)
            BrillhavenSettings::persist(u"the value of a setting"_s, u"brillhaven.setting%1"_s.arg(i));
        // openStore reads the same folder through a FilePreferences of its own, so the values have
        // to be on disk by then.
        BrillhavenSettings::liveStore().flush();
    }

    // Declared before the platform, so the folder outlives the store that writes to it.
    QTemporaryDir folder;
    Platform platform{std::make_unique<SystemClock>()};
};

} // namespace

static void readSetting(benchmark::State &state)
{
    const FullSettings settings;
    for (auto _ : state)
        benchmark::DoNotOptimize(BrillhavenSettings::settingsAdvanced());
}
BENCHMARK(readSetting);

static void writeSetting(benchmark::State &state)
{
    const FullSettings settings;
    bool isAdvanced = false;
    // Turning the value over makes each write a real change.
    for (auto _ : state)
        BrillhavenSettings::settingsAdvanced.set(isAdvanced = !isAdvanced);
}
BENCHMARK(writeSetting);

static void openStore(benchmark::State &state)
{
    const FullSettings settings;
    for (auto _ : state) {
        FilePreferences preferences(settings.folder.path());
        benchmark::DoNotOptimize(preferences.suite(u"com.corvanel.brillhaven"_s));
    }
}
BENCHMARK(openStore)->Unit(benchmark::kMicrosecond);
