#include "Perf/PerfJourney.h"

#include "Support.h"
#include "TestPlatform.h"

#include <latch>
#include <thread>

using namespace std::chrono_literals;
using namespace PerfJourney;
using enum ID;
using enum OpenPolicy;

static std::string traceOf(const std::function<void(ManualClock &)> &work, const char *switchedOn = "1")
{
    qputenv("BRILLHAVEN_TRACE", switchedOn);
    TestPlatform platform;
    testing::internal::CaptureStdout();
    work(platform.time());
    qunsetenv("BRILLHAVEN_TRACE");
    return testing::internal::GetCapturedStdout();
}

static void overlappingJourneys(ManualClock &clock)
{
    end(TalkArm);
    EXPECT_EQ(begin(IslandExpand, KeepExisting), 1u);
    clock.advance(10ms);
    EXPECT_EQ(begin(IslandExpand, KeepExisting), 1u);
    EXPECT_EQ(begin(TalkArm, Restart), 2u);
    EXPECT_EQ(begin(IslandExpand, Restart), 3u);
    end(IslandExpand, 1);
    end(TalkArm, 2);
    EXPECT_EQ(measure(IslandExpand, [&] { return clock.advance(5ms), 7; }), 7);
    clock.advance(20ms);
    end(IslandExpand);
}

TEST(PerfJourney, logsEachOpeningWithItsTime)
{
    EXPECT_EQ(traceOf(overlappingJourneys), "[Perf] begin journey.islandExpand #1\n"
                                            "[Perf] begin journey.talkArm #2\n"
                                            "[Perf] end journey.islandExpand #1 10 ms\n"
                                            "[Perf] begin journey.islandExpand #3\n"
                                            "[Perf] end journey.talkArm #2 0 ms\n"
                                            "[Perf] begin journey.islandExpand #4\n"
                                            "[Perf] end journey.islandExpand #4 5 ms\n"
                                            "[Perf] end journey.islandExpand #3 25 ms\n");
}

TEST(PerfJourney, countsAlikeButSaysNothingWhileOff)
{
    EXPECT_EQ(traceOf(overlappingJourneys, ""), "");
}

TEST(PerfJourney, threadsThatBeginTogetherShareOneJourney)
{
    const TestPlatform platform;
    for (int round = 0; round < 50; ++round) {
        std::latch start(2);
        Generation theirs = 0;
        std::thread other([&] { start.arrive_and_wait(), theirs = begin(TalkArm, KeepExisting); });
        start.arrive_and_wait();
        const Generation ours = begin(TalkArm, KeepExisting);
        other.join();
        EXPECT_EQ(ours, theirs);
        end(TalkArm, ours);
    }
}
