#include "App/Sessions/IslandHotBriefCache.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Storage/Files.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

struct IslandHotBriefCacheTest : testing::Test
{
    TestPlatform platform;
    AppState app;
    IslandHotBriefCache &cache = app.sessions()->hotBriefCache();
};

TEST_F(IslandHotBriefCacheTest, isBuiltAgainOnlyWhenOldOrDirty)
{
    int builds = 0;
    QObject::connect(&cache, &IslandHotBriefCache::briefChanged, [&builds] { ++builds; });
    cache.start();
    cache.start();
    platform.time().advance(19s);
    cache.refreshIfStale(20s, u"test");
    EXPECT_EQ(builds, 2);
    platform.time().advance(3s);
    EXPECT_EQ(builds, 3);

    app.chat()->publishChat({{.role = OrchestratorChatMessage::Role::User, .text = u"hello"_s}});
    EXPECT_EQ(cache.refreshIfStale(20s, u"test").globalFocus, u"chat · hello"_s);
    app.sessions()->stop();
    platform.time().advance(60s);
    EXPECT_EQ(builds, 4);
}

TEST_F(IslandHotBriefCacheTest, learnsOfProjectsInTheBackgroundAndOfTheirWorkFromTracksAndChat)
{
    const QString folder = platform.folders.home + "/seeds"_L1;
    ASSERT_TRUE(Files::replace(folder + "/README.md"_L1, "Keeps the seed lists of a garden."));
    SessionTrackRegistry::shared().registerHandoff({.linkedSessionId = u"pi:1"_s, .task = u"Sort the beds"_s});
    cache.start();
    app.sessions()->setAgentSessions({{.id = u"pi:0"_s, .projectName = u"lantern"_s}, {.id = u"pi:1"_s, .cwd = folder, .projectName = u"seeds"_s}});
    finishBackgroundWork(app);

    using Role = OrchestratorChatMessage::Role;
    app.chat()->publishChat({{.role = Role::User, .text = u"How is Seeds?"_s}});
    app.chat()->publishChat({{.role = Role::User, .text = u"and now?"_s}});
    const IslandHotBrief brief = cache.refreshIfStale(20s, u"test");
    EXPECT_EQ(brief.globalFocus, u"seeds · Sort the beds"_s);
    EXPECT_EQ(brief.sessions.last().about, u"Keeps the seed lists of a garden."_s);
}
