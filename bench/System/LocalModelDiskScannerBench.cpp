/*
 * Times the scan for models in a home whose `models` folder holds 100,000 empty files, created
 * once before the timing.
 */
#include "System/LocalModelDiskScanner.h"

#include <QDir>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

static void scanModelFolderOf100000Files(benchmark::State &state)
{
    const QTemporaryDir home;
    QDir(home.path()).mkdir(u"models"_s);
    // Each QFile is a temporary that closes at the end of its statement, so the loop never holds
    // more than one file open.
    for (int number = 0; number < 100'000; ++number)
        QFile(home.filePath(u"models/%1.gguf"_s.arg(number))).open(QIODevice::WriteOnly);
    for (auto _ : state)
        benchmark::DoNotOptimize(LocalModelDiskScanner::scan(home.path()));
}
BENCHMARK(scanModelFolderOf100000Files)->Iterations(3)->Unit(benchmark::kMillisecond);
