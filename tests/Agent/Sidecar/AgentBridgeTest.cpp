#include "Agent/Sidecar/AgentBridge.h"

#include "Agent/Verifier/WorkVerifier.h"
#include "Platform/Json.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

struct AgentBridgeTest : testing::Test
{
    TestPlatform platform;
    TestVariable token{"BRILLHAVEN_AGENT_TOKEN"};
    std::optional<TestServer> server;
    AgentBridge bridge;

    void serve(const QList<TestAnswer> &answers) { AgentBridge::baseURL() = server.emplace(answers).url(); }
    TestRequest last() const { return server->requests().constLast(); }

    QString streams()
    {
        QStringList seen;
        wait(bridge.streamEvents(u"a&b +"_s, [&](const AgentEventDTO &event) { seen << event.stream; }, {}));
        return seen.join(u' ');
    }
};

TEST_F(AgentBridgeTest, onlyAnObjectIsHealth)
{
    serve({{.pieces = {"{}"}},
           {.pieces = {R"({"ok":false})"}},
           {.status = "500 No", .pieces = {"{}"}},
           {.pieces = {"[]"}}});
    EXPECT_TRUE(wait(bridge.healthSnapshot()).value().ok);
    EXPECT_FALSE(wait(bridge.healthSnapshot()).value().ok);
    EXPECT_FALSE(wait(bridge.healthSnapshot()));
    EXPECT_FALSE(wait(bridge.healthSnapshot()));
}

TEST_F(AgentBridgeTest, knowsWhosePortItIs)
{
    using enum LoopbackPort::Listener;
    const auto row = [](const QByteArray &address, const QByteArray &user, const QByteArray &state = "0A") {
        return QByteArray("   0: " + address + " 00000000:0000 " + state + " 0:0 0:0 00000000  " + user + "   0 3259\n");
    };
    const QByteArray ours = row("0100007F:2694", "1000");
    const struct { QByteArray tables; LoopbackPort::Listener listener; } cases[] = {
        {ours, ThisUser},
        {row("00000000:2694", "0"), ThisUser},
        {row("0100007F:2694", "1001"), Stranger},
        {row(QByteArray(32, '0') + ":2694", "1001"), Stranger},
        {row(QByteArray(32, '0') + ":2694", "1000") + row("00000000:2694", "1001"), Stranger},
        {row("0000000000000000FFFF00000100007F:2694", "1001"), Stranger},
        {ours + row("0100007F:2695", "1001") + row("0200007F:2694", "1001"), ThisUser},
        {row("0100007F:2694", "0", "06"), Nobody},
    };
    for (const auto &[tables, listener] : cases)
        EXPECT_EQ(LoopbackPort::listenerIn(tables, 9876, 1000), listener) << tables.toStdString();

    AgentBridge::baseURL() = QUrl(u"http://127.0.0.1:1"_s);
    EXPECT_EQ(wait(bridge.start({.task = u"go"_s}, {})).error().errorDescription, u"Nothing listens on port 1."_s);
}

TEST_F(AgentBridgeTest, aStartNeedsBothIds)
{
    serve({{.status = "401 No", .pieces = {"unauthorized"}}, {.pieces = {R"({"runId":"r1"})"}}});
    const AgentBridge::Run run{.task = u"go"_s, .cwd = u""_s, .brain = QJsonObject(), .engine = u" "_s, .tools = true};
    EXPECT_EQ(wait(bridge.start(run, {})).error().errorDescription, u"Agent sidecar HTTP 401: unauthorized"_s);
    EXPECT_EQ(last().body, R"({"engine":"native","task":"go"})");
    EXPECT_EQ(wait(bridge.start(run, {})).error().errorDescription, u"Failed to decode agent response"_s);
}

TEST_F(AgentBridgeTest, theTokenIsRememberedForAMomentButNotForAStream)
{
    serve({{.pieces = {"{}"}}});
    const auto sentWithHealth = [this] {
        wait(bridge.healthSnapshot());
        return last().headers.value("authorization");
    };
    EXPECT_EQ(sentWithHealth(), "");
    ASSERT_TRUE(Files::replace(platform.folders.data + u"/Brillhaven/agent-sidecar.token"_s, " filed\n"));
    EXPECT_EQ(sentWithHealth(), "");
    streams();
    EXPECT_EQ(last().headers.value("authorization"), "Bearer filed");
    token.set(" given\n");
    platform.time().advance(2s);
    EXPECT_EQ(sentWithHealth(), "Bearer given");
}

TEST_F(AgentBridgeTest, skipsWhatIsNoEventAndKeepsAnOpenLastOneUnlessTheLineBroke)
{
    const QByteArrayList pieces{": alive\n\nevent: x\n\ndata: {\"stream\":\"\xC3", "\xA4\",\r\ndata: \"data\":{}}\r\n\r\n",
                                "data: nonsense\n\ndata: {\"stream\":\"no\",\"data\":1}\n\n",
                                "data:{\"stream\":\"open\",\"data\":{}}"};
    serve({{.pieces = pieces}, {.pieces = pieces, .pause = 5ms, .end = TestAnswer::Broken}, {.status = "404 No", .pieces = pieces}});
    EXPECT_EQ(streams(), u"ä open"_s);
    EXPECT_EQ(last().path, "/events?runId=a%26b%20%2B");
    EXPECT_EQ(streams(), u"ä"_s);
    EXPECT_EQ(streams(), u""_s);
}

TEST_F(AgentBridgeTest, aVerdictCountsThoughTheStreamStaysOpen)
{
    serve({{.pieces = {R"({"runId":"r","sessionId":"s"})"}},
           {.pieces = {R"(data: {"stream":"assistant","data":{"text":"{\"grade\":\"fail\"}"}})" "\n\n",
                       R"(data: {"stream":"lifecycle","data":{"phase":"end"}})" "\n\n"},
            .end = TestAnswer::Hanging}});
    const auto verdict = wait(WorkVerifier::verify({u"save it"_s, u"Done."_s, {u"write_file"_s}}));
    EXPECT_EQ(verdict.grade, WorkVerifier::Grade::Fail);
}

TEST_F(AgentBridgeTest, judgesWorkWithoutTools)
{
    serve({{.pieces = {R"({"runId":"r","sessionId":"s"})"}},
           {.pieces = {R"(data: {"stream":"assistant","data":{"text":"{\"grade\":"}})" "\n\n",
                       R"(data: {"stream":"assistant","data":{"delta":"\"fail\"}"}})"}}});
    const auto verdict = wait(WorkVerifier::verify({u"save it"_s, u"Done."_s, {u"write_file"_s}}));
    EXPECT_EQ(verdict.grade, WorkVerifier::Grade::Fail);
    EXPECT_EQ(verdict.agent, u"grok-verify"_s);
    EXPECT_TRUE(server->requests()[0].body.contains(R"("mode":"complete")"));
    EXPECT_TRUE(server->requests()[0].body.contains(R"("tools":false)"));
}
