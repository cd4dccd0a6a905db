#include "Sessions/Hosts/CursorCloudAgentClient.h"

#include "Platform/Network/Http.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/CursorCloudSettings.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(CursorCloudAgentClient, readsAllItemsOrNone)
{
    const QDateTime now = QDateTime::fromSecsSinceEpoch(99);
    const auto cards = CursorCloudAgentClient::sessions(R"({"items":[{"id":" ab1 ","name":" ","status":"running"},{"id":" "},
        {"id":"b","name":"Seeds","status":"IDLE","url":" https://x/b ","updatedAt":"soon","createdAt":"1970-01-01T00:00:07.000Z"}]})", now);
    EXPECT_EQ(cards, (QList<AgentSession>{
        {.id = u"cursor-cloud:ab1"_s, .source = u"cursor-cloud"_s, .projectName = u"ab1"_s, .status = SessionAgentStatus::Running, .lastActivity = now},
        {.id = u"cursor-cloud:b"_s, .source = u"cursor-cloud"_s, .cwd = u"https://x/b"_s, .projectName = u"Seeds"_s,
         .lastActivity = now.addSecs(-92), .subtitle = u"https://x/b"_s}}));
    EXPECT_FALSE(AgentWorkspacePolicy::inferCwd(u"sort the seeds"_s, cards));
    for (const char *faulty : {R"({"items":[{"id":"a"},{}]})", R"({"items":[{"id":"a","name":1}]})", "{}", "<html>"})
        EXPECT_TRUE(CursorCloudAgentClient::sessions(faulty, now).isEmpty()) << faulty;
}

TEST(CursorCloudAgentClient, asksOnlyWithAKeyAndDropsWhatAFormerKeyFetched)
{
    TestPlatform platform;
    const TestVariable variable("CURSOR_API_KEY");
    TestServer server({{.pieces = {R"({"items":[{"id":"first"}]})"}},
                       {.pieces = {R"({"items":[{"id":"late"}]})"}, .isHeld = true},
                       {.status = "401 No", .pieces = {"{}"}}});
    BrillhavenSettings::cursorCloudBaseURL.set(server.url().toString(QUrl::StripTrailingSlash | QUrl::RemovePath));
    auto &client = CursorCloudAgentClient::shared();
    /// What the scan has sent arrives before a question of the test's own.
    const auto requestsAfterAScan = [&] {
        client.cachedSessions();
        finishBackgroundWork(QObject());
        EXPECT_FALSE(wait(Http::send({.url = server.url().resolved(QUrl(u"props"_s))}, {}))) << "no such page";
        return server.requests().size();
    };
    EXPECT_EQ(requestsAfterAScan(), 0);

    ASSERT_TRUE(CursorCloudKeyStore::saveAPIKey(u"key_0123456789abcdef"_s));
    ASSERT_TRUE(waitUntil([&] { return client.cachedSessions().size() == 1; }));
    EXPECT_EQ(server.requests()[0].path, "/v1/agents?limit=50");
    EXPECT_EQ(server.requests()[0].headers["authorization"], "Basic " + QByteArray("key_0123456789abcdef:").toBase64());
    platform.time().advance(44s);
    EXPECT_EQ(requestsAfterAScan(), 1);

    platform.time().advance(1s);
    EXPECT_EQ(client.cachedSessions().size(), 1);
    ASSERT_TRUE(waitUntil([&] { return server.requests().size() == 2; }));
    ASSERT_TRUE(CursorCloudKeyStore::saveAPIKey(u"other_0123456789abcdef"_s));
    bool isRefused = false;
    client.onKeyRefused = [&isRefused] { isRefused = true; };
    client.resetCache();
    server.release();
    EXPECT_TRUE(waitUntil([&] { return isRefused; }));
    EXPECT_EQ(server.requests().size(), 3);
    EXPECT_TRUE(client.cachedSessions().isEmpty());
    requestsAfterAScan();
    finishBackgroundWork(QObject());
}
