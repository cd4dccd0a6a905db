#include "System/SystemResourceMonitor.h"

#include "FakeHostLoad.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QThreadPool>

using namespace std::chrono_literals;

TEST(SystemResourceMonitor, smoothsTheProcessorAndSparesTheDisk)
{
    constexpr qint64 gigabyte = 1 << 30;
    TestPlatform platform;
    auto &host = platform.use<FakeHostLoad>(platform.hostLoad);
    host.ticks = {.user = 100, .idle = 100};
    host.memoryUse = {.totalBytes = 16 * gigabyte, .usedBytes = 20 * gigabyte};
    host.disk = {.totalBytes = 500 * gigabyte, .availableBytes = 100 * gigabyte};
    SystemResourceMonitor monitor;
    ASSERT_TRUE(waitUntil([&] { return monitor.diskPercent() == 80; }));
    EXPECT_EQ(monitor.cpuPercent(), 0);
    EXPECT_EQ(monitor.memoryPercent(), 100);

    const auto sampleAfter = [&](Clock::Duration time, HostLoad::ProcessorTicks ticks) {
        platform.time().advance(time);
        host.ticks = ticks;
        monitor.sampleNow(Force::No);
        QThreadPool::globalInstance()->waitForDone();
        QCoreApplication::processEvents();
    };
    host.disk->availableBytes = 0;
    sampleAfter(44s, {.user = 130, .system = 10, .idle = 250, .nice = 10});
    EXPECT_DOUBLE_EQ(monitor.cpuPercent(), 16.25);
    EXPECT_EQ(monitor.diskPercent(), 80);
    sampleAfter(1s, {.user = 1, .idle = 1});
    EXPECT_DOUBLE_EQ(monitor.cpuPercent(), 16.25) << "counters that went back";
    EXPECT_EQ(monitor.diskPercent(), 100);
    sampleAfter(1s, {.user = 51, .idle = 151});
    EXPECT_DOUBLE_EQ(monitor.cpuPercent(), 21.9375);
}
