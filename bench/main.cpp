#include <QCoreApplication>
#include <benchmark/benchmark.h>

int main(int argc, char **argv)
{
    // One for all: once an application has ended, Qt has no global thread pool until the next begins.
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv))
        return 1;
    benchmark::RunSpecifiedBenchmarks();
}
