#include "System/LocalStackService.h"

#include "Settings/BrainSettings.h"

#include "BackgroundWork.h"
#include "FakeProcesses.h"
#include "System/TestModels.h"

#include <QThreadPool>

#include <csignal>

#include <unistd.h>

// Each in a process of its own: it kills programs.

using namespace Qt::StringLiterals;

namespace {

struct LocalStack : testing::Test
{
    TestPlatform platform;
    LocalStackService &stack = LocalStackService::shared();
    std::optional<TestServer> server{std::in_place, "200 OK", R"({"data":[]})"};
    const QString port = QString::number(server->server().serverPort());

    LocalStack() { stack.ports.defaultLLMPort = port.toInt(); }
    ~LocalStack() override { finishBackgroundWork(stack); }

    bool finishLaunch() { return passTimeUntil(platform, [this] { return !stack.isBusy(); }); }
    QByteArray read(const char *name) const { return Files::read(platform.folders.home + QLatin1String(name)).value_or(""); }

    /// Launches a script as the model server. The test's own server then answers on its port.
    int launch(const QByteArray &script)
    {
        putFile(platform, "models/tiny one.gguf");
        putScript(platform, ".local/bin/llama-server", script);
        server->server().close();
        stack.launchRecommended();
        EXPECT_TRUE(waitUntil([this] { return stack.llmServerPID().has_value(); }));
        server->server().listen(QHostAddress::LocalHost, port.toUShort());
        EXPECT_TRUE(finishLaunch());
        return stack.llmServerPID().value();
    }
};

} // namespace

TEST_F(LocalStack, onlyAServerThatListsItsModelsOrWantsAKeyForThemCounts)
{
    wait(stack.refreshAll());
    EXPECT_EQ(stack.runtimes().value(0).detail, u"Online :"_s + port);
    server.emplace("401 Unauthorized", R"({"error":{"message":"Invalid API Key"}})");
    stack.ports.defaultLLMPort = server->server().serverPort();
    wait(stack.refreshAll());
    EXPECT_TRUE(stack.llmServerOnline());

    putScript(platform, ".local/bin/llama-server", "");
    const std::pair<QByteArray, QByteArray> others[] = {
        {"503 Loading", ""}, {"404 Not Found", "<h1>No such page"}, {"200 OK", R"({"status":"ok"})"},
        {"401 Unauthorized", R"({"status":401,"error":"Unauthorized"})"}};
    for (const auto &[status, body] : others) {
        server.emplace(status, body);
        stack.ports.defaultLLMPort = server->server().serverPort();
        wait(stack.refreshAll());
        EXPECT_EQ(stack.runtimes().first().detail, u"Installed — not running"_s) << status.constData();
    }
}

TEST_F(LocalStack, aLaunchedServerBecomesTheBrainAndEndsOnStopEvenIfItResists)
{
    const int id = launch("trap '' TERM; printf '%s|' \"$@\" > \"${0%/*}/given\"; exec sleep 600");
    EXPECT_EQ(stack.lastAction(), u"Launched llama-server pid %1 → :%2 · tiny one"_s.arg(id).arg(port));
    EXPECT_EQ(BrillhavenSettings::llmLocalBaseURL(), u"http://127.0.0.1:%1/v1"_s.arg(port));
    EXPECT_EQ(BrillhavenSettings::llmLocalModel(), u"tiny one"_s);
    ASSERT_TRUE(waitUntil([this] { return !read("/.local/bin/given").isEmpty(); }));
    EXPECT_EQ(QString::fromUtf8(read("/.local/bin/given")),
              u"-m|%1/models/tiny one.gguf|--host|127.0.0.1|--port|%2|-c|16384|-ngl|99|--alias|tiny one|"_s.arg(platform.folders.home, port));

    bool hasEnded = false;
    QObject::connect(&stack, &LocalStackService::serverEnded, [&] { hasEnded = true; });
    server.reset();
    stack.stopLLMServer();
    EXPECT_TRUE(passTimeUntil(platform, [&] { return hasEnded && !stack.llmServerOnline(); }));
    EXPECT_EQ(stack.lastAction(), u"Stopped llama-server"_s);
}

TEST_F(LocalStack, aServerThatDiesIsShownAsStopped)
{
    const int id = launch("exec sleep 600");
    ASSERT_TRUE(stack.llmServerOnline());
    server.reset();
    kill(id, SIGKILL);
    EXPECT_TRUE(waitUntil([this] { return !stack.llmServerOnline() && !stack.llmServerPID(); }));
    EXPECT_TRUE(stack.lastAction().startsWith(u"llama-server stopped"));
}

TEST_F(LocalStack, aLaunchThatFailsSaysWhy)
{
    const auto outcome = [this] {
        stack.launchRecommended();
        EXPECT_TRUE(finishLaunch());
        return stack.lastAction();
    };
    EXPECT_EQ(outcome(), u"No local model found to serve — Scan disk first"_s);
    const QString weights = putFile(platform, ".cache/huggingface/hub/models--z--b/snapshots/1/safetensors", 90'000'000);
    BrillhavenSettings::llmLocalModel.set(u"b"_s);
    EXPECT_EQ(outcome(), u"LM Studio not installed"_s);
    QFile::remove(weights);

    putFile(platform, "models/tiny.gguf");
    putScript(platform, ".local/bin/llama-server", "echo loading; echo 'not a model' >&2");
    EXPECT_EQ(outcome(), u"llama-server failed: port %1 is already in use"_s.arg(port));

    server.reset();
    stack.launchRecommended();
    ASSERT_TRUE(waitUntil([this] { return stack.lastAction().endsWith(u"not a model"); }));
    EXPECT_TRUE(finishLaunch());
    EXPECT_EQ(stack.lastAction(), u"llama-server failed: not a model"_s);
}

TEST_F(LocalStack, stopReachesAServerOfAnEarlierRunAndNothingElse)
{
    auto &processes = platform.use<FakeProcesses>(platform.processes);
    const auto run = [&](int id, const QString &line, uint user = getuid()) {
        processes.running[id] = {.arguments = line.split(u' '), .status = {.user = user}};
    };
    run(1, u"/bin/llama-server -m a --port "_s + port);
    run(2, u"/bin/llama-server --port %1%2"_s.arg(port, u"0"_s));
    run(3, u"grep -r llama-server --port "_s + port);
    run(4, u"llama-server --port "_s + port, getuid() + 1);
    stack.stopLLMServer();
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_EQ(processes.terminated, QList{1});
    EXPECT_TRUE(waitUntil([this] { return !stack.runtimes().isEmpty(); }));
}

TEST_F(LocalStack, theSidecarStartsInItsTreeAndIsNotCalledOnlineUntilItAnswers)
{
    wait(stack.launchAgentSidecar());
    EXPECT_EQ(stack.lastAction(), u"No agent sidecar is installed"_s);

    putScript(platform, "Desktop/brillhaven/scripts/start-sidecar.sh", "echo \"$BRILLHAVEN_SUPPORT_DIR\" > seen");
    stack.launchAgentSidecar();
    ASSERT_TRUE(finishLaunch());
    EXPECT_EQ(stack.lastAction(), u"Sidecar still starting"_s);
    EXPECT_TRUE(waitUntil([this] { return read("/Desktop/brillhaven/seen").endsWith("/data/Brillhaven\n"); }));
}
