#include "Sessions/Stores/SessionIslandStore.h"

#include "Platform/Storage/JsonFile.h"
#include "Sessions/Discovery/SessionDiscovery.h"

#include "TestCards.h"
#include "TestPlatform.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;

namespace {

struct SessionIslandStoreTest : testing::Test
{
    TestPlatform platform;
    const QString path = platform.folders.data + u"/Brillhaven/island-sessions.json"_s;

    static AgentSession card(const QString &id, std::chrono::seconds age = {})
    {
        return {.id = id, .source = u"claude"_s, .cwd = u"/p/api"_s, .projectName = u"api"_s, .lastActivity = ago(age)};
    }

    /// The cards as one store saves them and the next one reads them.
    static QList<AgentSession> atNextLaunch(const QList<AgentSession> &cards)
    {
        SessionIslandStore().saveParents(cards);
        return SessionIslandStore().loadSeed();
    }

    QList<AgentSession> seedOf(const QByteArray &records) const
    {
        EXPECT_TRUE(Files::replace(path, R"({"savedAt":1,"sessions":[)" + records + "]}"));
        return SessionIslandStore().loadSeed();
    }
};

} // namespace

TEST_F(SessionIslandStoreTest, keepsACardWithItsLastTwoMessages)
{
    AgentSession saved = card(u"a"_s);
    saved.gitBranch = u"main"_s;
    saved.gitIsWorktree = true;
    saved.model = u"m"_s;
    saved.status = SessionAgentStatus::Running;
    saved.transcriptPath = u"/t"_s;
    saved.subtitle = u"s"_s;
    AgentSession expected = saved;
    saved.cliPid = 7;
    saved.hostAppBundleID = u"host"_s;
    saved.recentMessages = {{.isUser = true, .text = u"old"_s},
                            {.text = u"reply"_s, .pendingBlockingTool = true},
                            {.isUser = true, .text = u"👍🏽"_s.repeated(1000)}};
    expected.recentMessages = {{.isUser = true, .text = u"👍🏽"_s.repeated(400)}, {.text = u"reply"_s}};
    EXPECT_EQ(atNextLaunch({saved, card(u"b"_s, 1s)}), (QList{expected, card(u"b"_s, 1s)}));

    const QJsonValue records = JsonFile::read(path)["sessions"_L1];
    EXPECT_EQ(records[0]["lastActivity"_L1].toDouble(), 757479845.5);
    EXPECT_EQ(records[0]["recentUser"_L1].toString(), saved.recentMessages.last().text);
    EXPECT_EQ(records[1].toObject().keys().join(u' '), u"cwd gitIsWorktree id lastActivity projectName source status"_s);
}

TEST_F(SessionIslandStoreTest, savesTheNewestWorthyParents)
{
    QList cards{card(u"a:sub:1"_s), card(u"child"_s), card(u"helper"_s), card(u"persona"_s), card(u"nameless"_s)};
    cards[1].parentSessionId = u"x"_s;
    cards[2].source = u"cursor-subagent"_s;
    cards[3].source = u"vessa"_s;
    cards[4].projectName.clear();
    for (int i = 29; i >= 0; --i)
        cards << card(QString::number(i), 1s + i / 2 * 1s);
    EXPECT_EQ(ids(atNextLaunch(cards)), u"1 0 3 2 5 4 7 6 9 8 11 10 13 12 15 14 17 16 19 18 21 20 23 22"_s);
}

TEST_F(SessionIslandStoreTest, fillsInWhatARecordLeavesOpen)
{
    const QByteArray rest = R"("source":"pi","projectName":"","gitIsWorktree":false,"status":"new","lastActivity":1,
                               "transcriptPath":"/t","model":null,"recentUser":""})";
    const auto seed = seedOf(R"({"id":"a","cwd":"/x/app/",)" + rest + R"(,{"id":"","cwd":"",)" + rest
                             + R"(,{"id":"b","cwd":"",)" + rest);
    ASSERT_EQ(ids(seed), u"a b"_s);
    EXPECT_EQ(seed[0].projectName, u"app"_s);
    EXPECT_EQ(seed[1].projectName, u"Session"_s);
    EXPECT_FALSE(seed[0].isBusy());
    EXPECT_TRUE(seed[0].recentMessages.isEmpty());
}

TEST_F(SessionIslandStoreTest, takesAFileWholeOrMovesItAside)
{
    const QByteArray most = R"({"id":"a","source":"pi","cwd":"/p/api","projectName":"api","status":"idle","lastActivity":1)";
    const QByteArray good = most + R"(,"gitIsWorktree":false})";
    EXPECT_EQ(ids(seedOf(good)), u"a"_s);
    for (const char *end : {"}", R"(,"gitIsWorktree":0})", R"(,"gitIsWorktree":false,"model":3})", ""})
        EXPECT_EQ(ids(seedOf(good + ',' + most + end)), u""_s) << end;

    EXPECT_EQ(ids(atNextLaunch({card(u"b"_s)})), u"b"_s);
    EXPECT_TRUE(Files::firstBytes(QFileInfo(path).path() + u"/island-sessions.damaged.json"_s, 999).contains(good));
}

TEST_F(SessionIslandStoreTest, scansTheHistoryAgainAfterNinetySecondsOrByForce)
{
    const auto scansAfter = [&](Clock::Duration time, Force force) {
        platform.time().advance(time);
        SessionIslandStore::shared().cachedLookupScan(force);
        const auto last = SessionDiscovery::shared().lastScanMetrics();
        return last.scope == ScanScope::Lookup && last.at == platform.clock->now();
    };
    EXPECT_TRUE(scansAfter(0s, Force::No));
    EXPECT_FALSE(scansAfter(89s, Force::No));
    EXPECT_TRUE(scansAfter(1s, Force::No));
    EXPECT_TRUE(scansAfter(1s, Force::Yes));
}
