#include "Perf/PerfHeartbeat.h"

#include "ManualClock.h"
#include "Support.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Heartbeat : testing::Test, PerfHeartbeat::Work
{
    bool isQuiet() const override { return isAllQuiet; }
    void refreshLiveAgentStatuses() override { done << u"statuses"_s; }
    void sampleResources() override { done << u"resources"_s; }
    QCoro::Task<> refreshHealth() override { return slowly(u"health"_s); }
    QCoro::Task<> refreshLocalStack() override { return slowly(u"stack"_s); }
    void refreshSessions() override { done << u"discovery"_s; }
    Scan lastScan() const override { return {.duration = scanTime, .resultCount = 7}; }
    void refreshHotBrief() override { done << u"brief"_s; }
    void refreshQuotas() override { done << u"quotas"_s; }
    void refreshHealthStrip() override { done << u"strip"_s; }

    QCoro::Task<> slowly(QString name)
    {
        done << name;
        co_await clock.sleep(checkTime);
    }
    QStringList during(Clock::Duration time)
    {
        clock.advance(time);
        return std::exchange(done, {});
    }
    void TearDown() override
    {
        heartbeat.stop();
        clock.advance(checkTime);
    }

    ManualClock clock;
    PerfHeartbeat heartbeat{clock, *this};
    QStringList done;
    Clock::Duration checkTime = 10ms, scanTime = 0ms;
    bool isAllQuiet = false;
};

} // namespace

TEST_F(Heartbeat, givesEachWorkItsOwnTicksAlsoAcrossAStop)
{
    heartbeat.start();
    heartbeat.start();
    EXPECT_EQ(during(0s).join(u' '), u"resources discovery"_s);
    for (const char *expected : {"health", "statuses", "resources stack", "statuses", "discovery", "statuses resources",
                                 "brief", "statuses", "resources", "statuses"})
        EXPECT_EQ(during(1s).join(u' '), QLatin1String(expected));

    heartbeat.stop();
    EXPECT_TRUE(during(100s).isEmpty());
    heartbeat.start();
    EXPECT_EQ(during(1s).join(u' '), u"resources discovery quotas"_s);

    const QStringList all = during(900s);
    const std::pair<const char *, int> periods[] = {{"statuses", 2},   {"resources", 3}, {"health", 15}, {"stack", 20},
                                                    {"discovery", 25}, {"brief", 45},    {"quotas", 90},   {"strip", 12}};
    for (const auto &[name, seconds] : periods)
        EXPECT_EQ(all.count(QLatin1String(name)), 900 / seconds) << name;
}

TEST_F(Heartbeat, wakesNobodyForFiguresWhileNobodySeesThem)
{
    isAllQuiet = true;
    heartbeat.start();
    during(0s);
    QStringList ticks;
    for (int second = 0; second < 120; ++second)
        ticks << during(1s).join(u' ');
    EXPECT_FALSE(ticks.contains(u"resources"_s));
    EXPECT_EQ(ticks.filter(u"resources"_s).size(), 40);
}

TEST_F(Heartbeat, skipsASlowPhaseUntilItIsDone)
{
    checkTime = 21s;
    heartbeat.start();
    const QStringList all = during(60s);
    EXPECT_EQ(all.count(u"health"_s), 2);
    EXPECT_EQ(all.count(u"stack"_s), 2);
}

TEST_F(Heartbeat, reportsAScanAfterALockoutThatFollowsTheLastOne)
{
    heartbeat.start();
    const std::pair<Clock::Duration, const char *> cases[] = {
        {0ms, "beat=6 phase=discovery mode=async-kick lockout=1.50s kickMs=1500 lastScanMs=0 sessions=7"},
        {2s, "lockout=2.80s kickMs=2800 lastScanMs=2000"},
        {9s, "lockout=8.00s kickMs=8000"}};
    for (const auto &[time, line] : cases) {
        scanTime = time;
        testing::internal::CaptureStdout();
        clock.advance(25s);
        EXPECT_NE(testing::internal::GetCapturedStdout().find(line), std::string::npos) << line;
    }
}
