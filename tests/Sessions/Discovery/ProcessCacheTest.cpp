#include "Sessions/Discovery/ProcessCache.h"

#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(ProcessCache, readsPathsAndArgumentsOnlyWhenDue)
{
    TestScan desk;
    auto &running = desk.processes.running;
    std::optional<ScanCounters> counters;
    const auto interestingAfter = [&](Clock::Duration time) {
        desk.platform.time().advance(time);
        return desk.processCache.processTable(ProcessCache::Rebuild::IfStale, counters.emplace()).interestingPids;
    };
    running = {{10, {u"/usr/bin/Node"_s, {{u"first"_s}}}}, {11, {u"/usr/bin/pipewire"_s}}, {12, {u"/x/versions/2"_s}}};
    EXPECT_EQ(interestingAfter(0s), QList({10, 12}));
    EXPECT_EQ(desk.processCache.cachedProcessArgs(10), QStringList{u"first"_s});

    running[10].arguments = {u"second"_s};
    running[11].executable = u"/usr/bin/codex"_s;
    EXPECT_EQ(interestingAfter(10s), QList({10, 12}));
    EXPECT_EQ(counters->pathFullSkip, 1);

    running[5] = {u"/usr/bin/ruby"_s};
    running.remove(12);
    EXPECT_EQ(interestingAfter(3s), QList({10, 12}));
    EXPECT_EQ(counters->pathCacheReuse, 1);
    EXPECT_EQ(interestingAfter(2s), QList({10, 5}));
    EXPECT_EQ(std::pair(counters->pathNew, counters->pathDead), std::pair(1, 1));
    EXPECT_EQ(desk.processCache.cachedProcessArgs(10), QStringList{u"first"_s});

    EXPECT_EQ(interestingAfter(105s), QList({5, 10, 11}));
    EXPECT_EQ(desk.processCache.cachedProcessArgs(10), QStringList{u"second"_s});
}

TEST(ProcessCache, searchesTheArgumentsOfInterpretersOnly)
{
    TestScan desk;
    desk.processes.running = {{10, {u"/opt/Grok/bin"_s}},
                              {11, {u"/usr/bin/python3"_s, {{u"Grok-Local"_s}}}},
                              {12, {u"/usr/bin/node"_s}},
                              {13, {u"/usr/bin/electron"_s, {{u"grok-local"_s}}}}};
    const ScanContext scan = desk.context();
    EXPECT_EQ(scan.findPids({u"/GROK/"_s}, {u"grok-local"_s}), QList({10, 11}));
    EXPECT_EQ(scan.counters.argScan, 2);
}

TEST(ProcessCache, seesAProcessThatRunsAnotherProgramByTheNextTable)
{
    TestScan desk;
    auto &running = desk.processes.running;
    const auto interesting = [&] {
        ScanCounters counters;
        desk.platform.time().advance(5s);
        return desk.processCache.processTable(ProcessCache::Rebuild::IfStale, counters).interestingPids;
    };
    running = {{10, {u"/usr/bin/bash"_s}}, {11, {u"/usr/bin/node"_s}}};
    EXPECT_EQ(interesting(), QList{11});
    running[12] = {u"/usr/bin/xterm"_s}; // forked, and about to run its command
    EXPECT_EQ(interesting(), QList{11});

    running = {{10, {u"/x/codex"_s}}, {11, {u"/usr/bin/make"_s}}, {12, {u"/x/opencode"_s}}};
    EXPECT_EQ(interesting(), QList({10, 12}));
}
