#include "App/Delegation/DelegationState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Json.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/OrchestratorBrainScope.h"

#include "TestAgents.h"

using namespace Qt::StringLiterals;
using TrackStatus = SessionTrackRegistry::TrackStatus;

namespace {

QByteArray event(const QByteArray &stream, const QByteArray &data)
{
    return R"(data: {"stream":")" + stream + R"(","data":)" + data + "}\n\n";
}

const QByteArray ended = event("lifecycle", R"({"phase":"end"})");

struct SidecarRunsTest : testing::Test, TestAgents
{
    DelegationState &delegation = *app.delegation();
    std::optional<TestServer> server;

    void serve(const QByteArray &runId, const QByteArrayList &events, TestAnswer::End end = TestAnswer::Complete)
    {
        const TestAnswer accepted{.pieces = {R"({"sessionId":"s","intern":"mika","runId":")" + runId + "\"}"}};
        AgentBridge::baseURL() = server.emplace(QList{accepted, {.pieces = events, .end = end}}).url();
        delegation.setAgentHealthy(true);
    }

    QString dispatch() { return wait(delegation.dispatchAndWait(u"mend it"_s, std::nullopt)).narration; }

    QString steps() const
    {
        QStringList all;
        for (const SessionTrackerNode &node : delegation.sessionTracker().value().agents())
            all << u"%1=%2/%3"_s.arg(node.title, node.detail).arg(int(node.status));
        return all.join(u' ');
    }
};

} // namespace

TEST_F(SidecarRunsTest, onlyACleanEndIsReportedAsDone)
{
    const QByteArray said = event("assistant", R"({"text":"no error"})") + event("assistant", R"({"delta":" left"})");
    const struct { QByteArrayList events; TrackStatus outcome; QString text, lastMessage; } cases[] = {
        {{said, ended, event("error", "{}"), event("tool", "{}")}, TrackStatus::Done, u"no error left"_s, u"Finished"_s},
        {{ended}, TrackStatus::Done, u"Agent finished."_s, u"Finished"_s},
        {{event("lifecycle", R"({"phase":"end","error":"timeout"})")}, TrackStatus::Error, u"timeout"_s, u"Error: timeout"_s},
        {{event("lifecycle", R"({"phase":"error"})")}, TrackStatus::Error, u"Agent error"_s, u"Error: Agent error"_s},
        {{said, event("error", R"({"error":"full"})")}, TrackStatus::Error, u"full"_s, u"Error: full"_s},
        {{said}, TrackStatus::Error, u"no error left"_s, u"Stream closed — last output saved; agent may still be finishing"_s},
        {{}, TrackStatus::Error, u"Agent stream closed without a clean finish."_s, u"Stream closed before the agent reported done"_s},
    };
    int count = 0;
    for (const auto &[events, outcome, text, lastMessage] : cases) {
        SCOPED_TRACE(++count);
        serve("r" + QByteArray::number(count), events);
        const QString result = dispatch();
        EXPECT_TRUE(result.startsWith(outcome == TrackStatus::Done ? u"DELEGATION_COMPLETE" : u"DELEGATION_FAILED"));
        EXPECT_EQ(result.section(u"Result:\n"_s, -1), text);
        EXPECT_EQ(SessionTrackRegistry::shared().track(u"vessa:r%1"_s.arg(count)).value().status(), outcome);
        EXPECT_EQ(delegation.orchestratorCards.at(0).recentMessages.constLast().text, lastMessage);
        if (count == 1)
            EXPECT_TRUE(waitUntil([&] { return app.talk()->status() == AgentStatus::Tooling; })); // the late event
        EXPECT_FALSE(delegation.activeOrchestratorRunId());
    }
}

TEST_F(SidecarRunsTest, refusesWhileOfflineOrBusyAndIsFreeAfterAFailedStart)
{
    EXPECT_TRUE(dispatch().contains(u"sidecar is offline"));
    AgentBridge::baseURL() = server.emplace("503 No", "later").url();
    delegation.setAgentHealthy(true);
    {
        const OrchestratorBrainScope::Binding brain({.provider = LLMProvider::Claude});
        EXPECT_TRUE(dispatch().startsWith(u"Claude supports host Talk"));
    }
    EXPECT_TRUE(dispatch().endsWith(u"failed.\nAgent sidecar HTTP 503: later"));

    serve("0123456789", {event("tool", "{}")}, TestAnswer::Hanging);
    auto first = delegation.dispatchAndWait(u"first"_s, std::nullopt);
    EXPECT_TRUE(dispatch().contains(u"already active (starting)"));
    ASSERT_TRUE(waitUntil([&] { return delegation.orchestratorCards.size() == 2; }));
    EXPECT_TRUE(dispatch().contains(u"already active (01234567)"));
    EXPECT_TRUE(sessions.sessionIsLive(delegation.orchestratorCards[1]));
    server.reset();
    EXPECT_TRUE(wait(std::move(first)).narration.startsWith(u"DELEGATION_FAILED"));
    EXPECT_EQ(status(), u"Agent interrupted — check card"_s);
    EXPECT_EQ(steps(), u"Tool=running/0"_s);
}

TEST_F(SidecarRunsTest, stoppingTheTalkLetsGoOfARunThatHangs)
{
    serve("r", {event("tool", "{}")}, TestAnswer::Hanging);
    auto result = delegation.dispatchAndWait(u"mend it"_s, std::nullopt);
    ASSERT_TRUE(waitUntil([&] { return delegation.orchestratorCards.size() == 2; }));

    app.talk()->stopListening(TalkState::Minimize::No);
    ASSERT_TRUE(waitUntil([&] { return !delegation.activeOrchestratorRunId(); }));
    EXPECT_TRUE(wait(std::move(result)).narration.startsWith(u"DELEGATION_FAILED"));
    EXPECT_FALSE(sessions.sessionIsLive(delegation.orchestratorCards[1]));
}

TEST_F(SidecarRunsTest, anOrderBecomesARunInTheProjectsFolderWithACardForEachTool)
{
    BrillhavenSettings::llmProvider.set(LLMProvider::Local);
    const MadeUpSession lantern = add(Tool::Codex, u"lantern"_s, 42);
    add(Tool::Codex, u"harbor"_s, 43);
    refresh();
    EXPECT_TRUE(delegation.polishSidecarTask(u"mend the wick of Lantern"_s).contains(u"Projects/lantern"));

    QByteArrayList events(5, event("tool", R"({"toolName":"read_file","args":{"path":"wick.c"}})"));
    events << event("tool", R"({"name":"bash","phase":"end","preview":"1 error"})") << event("tool", R"({"name":"grep"})") << ended;
    serve("r", events, TestAnswer::Hanging);
    const QString result = textOf(wait(give(&delegation, u"lantern"_s, u"mend the wick"_s, u"sidecar"_s)));
    ASSERT_TRUE(result.startsWith(u"OK: continue_session — sidecar agent")) << result.toStdString();
    const QJsonValue request = Json::parse(server->requests().at(0).body);
    EXPECT_EQ(request[u"cwd"].toString(), lantern.folder);
    EXPECT_TRUE(request[u"brain"].isObject() && request[u"tools"].isUndefined());

    refresh();
    const AgentSession run = card(u"vessa:r"_s), tool = card(u"vessa:r:sub:read_file"_s);
    EXPECT_EQ(run.projectName, u"Ilvane · lantern"_s);
    EXPECT_EQ(run.model, u"mika"_s);
    EXPECT_EQ(run.recentMessages.size(), 7);
    EXPECT_EQ(tool.recentMessages.size(), 4);
    EXPECT_FALSE(run.isBusy() || tool.isBusy());
    EXPECT_EQ(steps(), u"Read File=wick.c/1 Bash=1 error/1 Grep=done/1"_s);

    delegation.dismissSessionTracker();
    sessions.activateSessionCard(tool);
    EXPECT_EQ(steps(), u"Read File=wick.c/1 Bash=1 error/2 Grep=done/1"_s);
}

TEST(SidecarRuns, aRunThatOutlivesTheStateStillAnswers)
{
    const TestPlatform platform;
    const TestServer server({{.pieces = {R"({"runId":"r","sessionId":"s"})"}}, {.end = TestAnswer::Hanging}});
    AgentBridge::baseURL() = server.url();
    auto app = std::make_unique<AppState>();
    app->delegation()->setAgentHealthy(true);
    auto result = app->delegation()->dispatchAndWait(u"go"_s, std::nullopt);
    ASSERT_TRUE(waitUntil([&] { return server.requests().size() == 2; }));
    finishBackgroundWork(*app);
    app.reset();
    EXPECT_TRUE(wait(std::move(result)).narration.startsWith(u"DELEGATION_FAILED"));
}
