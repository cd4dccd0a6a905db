/*
 * Times the lookup of one key among a thousand, all stored before the timing starts; the key is
 * present and holds 500.
 */
#include "Platform/Preferences.h"

#include <benchmark/benchmark.h>

static void readPreference(benchmark::State &state)
{
    Preferences preferences;
    const QString key = QStringLiteral("key500");
    for (int i = 0; i < 1000; ++i)
        preferences.standard().set(QStringLiteral("key%1").arg(i), qint64(i));
    for (auto _ : state)
        benchmark::DoNotOptimize(preferences.standard().value(key));
}
BENCHMARK(readPreference);
