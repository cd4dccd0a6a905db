#include "App/Brain/BrainState.h"

#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "BackgroundWork.h"
#include "System/TestModels.h"
#include "Voice/Brains/TestBrains.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Record = BrainState::Record;
using Validation = BrainState::Validation;

namespace {

TestAnswer listing(const QByteArrayList &models)
{
    return {.pieces = {R"({"data":[{"id":")" + models.join(R"("},{"id":")") + R"("}]})"}};
}

struct ScriptedSidecar : AgentBridge
{
    QList<std::optional<HealthSnapshot>> answers;

    QCoro::Task<std::optional<HealthSnapshot>> healthSnapshot() override
    {
        co_return answers.isEmpty() ? std::nullopt : answers.takeFirst();
    }
};

struct BrainActions : TestBrains
{
    const TestVariable cursorKey{"CURSOR_API_KEY"};
    AppState app;
    BrainState &brain = *app.brain();

    QString status() const { return app.activity()->statusMessage(); }

    /// The oldest first.
    QStringList activity() const
    {
        QStringList titles;
        for (const ActivityLine &line : app.activity()->activityLines())
            titles.prepend(line.title);
        return titles;
    }

    bool waitForProbes(int count = 1)
    {
        const QObject listener;
        QObject::connect(&brain, &BrainState::llmFooterLabelChanged, &listener, [&count] { --count; });
        return waitUntil([&count] { return count <= 0; });
    }

    void enter(KeyField *field, const QString &key)
    {
        field->setDraft(key);
        field->save();
        finishBackgroundWork(brain);
    }

    void clear(KeyField *field)
    {
        field->clear();
        finishBackgroundWork(brain);
    }

    void checkHealth()
    {
        auto check = brain.refreshHealth();
        platform.time().advance(250ms);
        wait(std::move(check));
    }
};

} // namespace

TEST_F(BrainActions, switchingToALocalServerProbesItAndListsItsModels)
{
    serve(LLMProvider::Grok, {listing({"qwen3.5:35b", "tiny"})});
    brain.applyLLMProvider(LLMProvider::Local, Record::Yes);
    EXPECT_EQ(status(), u"Orchestrator brain → Local LLM (Ollama / LM Studio / Qwen)"_s);
    EXPECT_EQ(brain.llmSelectedModel(), u"qwen3.5:35b"_s);
    EXPECT_FALSE(brain.llmHealthy());

    ASSERT_TRUE(waitUntil([&] { return status() == u"Local models: 2 on server"; }));
    EXPECT_TRUE(brain.llmHealthy() && brain.llmIsLocal() && !brain.llmModelsLoading());
    EXPECT_EQ(brain.providerModelOwner(), u"local"_s);
    EXPECT_EQ(brain.providerModelIDs(), QStringList({u"qwen3.5:35b"_s, u"tiny"_s}));
    EXPECT_EQ(activity().mid(1), QStringList({u"LLM online"_s, u"Local model scan"_s}));
}

TEST_F(BrainActions, theFourLatestChoicesAreRemembered)
{
    llmProvider.set(LLMProvider::Grok);
    for (const char *model : {"a", "b", "c", "d", "e", " c\n"})
        brain.applyLLMModel(QLatin1String(model), Record::Yes);
    brain.applyLLMModel(u"unrecorded"_s, Record::No);
    brain.applyLLMModel(u" \n"_s, Record::Yes);
    ASSERT_TRUE(waitForProbes());

    EXPECT_EQ(llmGrokModel(), u"unrecorded"_s);
    const QString grok = u"grok"_s;
    const QList<BrainChoice> recents{{grok, u"c"_s}, {grok, u"e"_s}, {grok, u"d"_s}, {grok, u"b"_s}};
    EXPECT_EQ(brain.brainRecents(), recents);
    EXPECT_EQ(brainRecents(), recents);
}

TEST_F(BrainActions, aKeyThatTurnsUpLateIsTriedAtOnce)
{
    serve(LLMProvider::Nim, {listing({"meta/llama-3.1-8b-instruct"})});
    brain.refreshNimKeyStatusFromStore();
    llmNimAPIKey.set(u"nvapi-1"_s);
    Q_EMIT platform.secrets->ready();
    EXPECT_EQ(brain.nimKey()->message(), u"Key on file · •••• — tap Validate"_s);
    ASSERT_TRUE(waitUntil([this] { return brain.llmHealthy(); }));
    EXPECT_EQ(server->requests().first().headers["authorization"], "Bearer nvapi-1");
}

TEST_F(BrainActions, aBlockedNimModelIsNeverStored)
{
    serve(LLMProvider::Nim, {listing({"other"})});
    llmNimModel.set(u"other"_s);
    brain.applyLLMModel(u"meta/llama-3.3-70b-instruct"_s, Record::Yes);
    EXPECT_EQ(llmNimModel(), u"meta/llama-3.1-8b-instruct"_s);
    EXPECT_EQ(status(), u"That model is blocked (hangs on NIM) — using llama-3.1-8b-instruct"_s);
    EXPECT_TRUE(brain.brainRecents().isEmpty());
    ASSERT_TRUE(waitForProbes());
}

TEST_F(BrainActions, aLateProbeDoesNotShowTheBrainThatWasLeft)
{
    serve(LLMProvider::Local, {listing({"tiny"})});
    brain.applyLLMModel(u"tiny"_s, Record::No);
    QObject::connect(&server->server(), &QTcpServer::pendingConnectionAvailable, &brain,
                     [] { llmProvider.set(LLMProvider::Grok); });
    ASSERT_TRUE(waitForProbes());
    EXPECT_EQ(brain.llmFooterLabel(), u"no grok"_s);
    EXPECT_EQ(brain.llmSelectedModel(), u"grok-4.5"_s);
}

TEST_F(BrainActions, aSwitchWhileTheCheckWaitsForTheSidecarIsNotUndone)
{
    serve(LLMProvider::Local, {listing({"tiny"})});
    auto check = brain.refreshHealth();
    ASSERT_TRUE(waitUntil([&] { return !server->requests().isEmpty(); }));

    llmProvider.set(LLMProvider::Grok);
    platform.time().advance(250ms);
    wait(std::move(check));
    EXPECT_EQ(brain.llmFooterLabel(), u"no grok"_s);
    EXPECT_EQ(brain.llmSelectedModel(), u"grok-4.5"_s);
}

TEST_F(BrainActions, theHealthCheckReportsOnlyChanges)
{
    serve(LLMProvider::Local, {listing({"tiny"}), {.status = "500 Broken"}});
    llmLocalModel.set(u"tiny"_s);
    auto &sidecar = platform.use<ScriptedSidecar>(app.delegation()->agent);
    sidecar.answers = {std::nullopt, {{.ok = true}}};
    write(".brillhaven/openai.env", "OPENAI_API_KEY=sk-0123456789abcdef");

    checkHealth();
    EXPECT_EQ(app.talk()->status(), AgentStatus::Idle);
    EXPECT_EQ(status(), QString());
    EXPECT_TRUE(brain.openAIKey()->isOK() && app.talk()->realtimeReady());
    EXPECT_TRUE(app.delegation()->agentHealthy());

    checkHealth();
    checkHealth();
    EXPECT_EQ(activity(),
              QStringList({u"LLM online"_s, u"Grok sidecar online"_s, u"LLM offline"_s, u"Grok sidecar offline"_s}));
}

TEST_F(BrainActions, aCheckThatOutlivesTheStateEndsQuietly)
{
    serve(LLMProvider::Local, {{.end = TestAnswer::Hanging}});
    auto other = std::make_unique<AppState>();
    auto check = other->brain()->refreshHealth();
    platform.time().advance(250ms);
    ASSERT_TRUE(waitUntil([&] { return !server->requests().isEmpty() && other->brain()->openAIKey()->label() != u"Checking…"; }));
    other.reset();
    wait(std::move(check));
}

TEST_F(BrainActions, theWholeStackChoosesItsModelAsTheServerAloneDoes)
{
    brain.setLlmDiskModels({{.displayName = u"Tiny"_s, .serverId = u"/models/tiny.gguf"_s, .path = u"/models/tiny.gguf"_s}});
    wait(brain.launchLocalLLMServer());
    EXPECT_EQ(status(), u"No local model found to serve — Scan disk first"_s);
    brain.launchLocal(BrainState::Launch::WholeStack);
    ASSERT_TRUE(passTimeUntil(platform, [this] { return !brain.isLaunchingLocal(); }));
    EXPECT_EQ(llmLocalModel(), llmLocalModel.byDefault); // no server runs whose model could replace it
    EXPECT_EQ(status(), u"No local model found to serve — Scan disk first"_s);
    EXPECT_EQ(activity(), QStringList({u"LLM server"_s, u"Local stack"_s}));
}

TEST_F(BrainActions, nimValidationSaysWhatTheServiceAnswered)
{
    const QString blocked = u"meta/llama-3.3-70b-instruct"_s;
    const struct { TestAnswer answer; QString model, message, status; } cases[] = {
        {listing({"a/one", "b/two"}), u"b/two"_s, u"Valid · 2 models · two"_s, u"NIM ready · b/two"_s},
        {listing({"a/one"}), u"z-ai/glm5"_s, u"Valid · 1 models · selected one"_s, u"NIM ready · a/one"_s},
        {listing({blocked.toUtf8()}), blocked, u"Valid · 1 models · none that can be used"_s, u"NIM ready · "_s + blocked},
        {{.pieces = {"{}"}}, u"own"_s, u"Valid · /models OK (empty catalog — use custom id)"_s, u"NIM ready · own"_s},
        {{.status = "403 No"}, u"own"_s, u"Rejected (403) — check API key"_s, u"Rejected (403) — check API key"_s},
        {{.status = "500 Oh", .pieces = {"\nout\nof " + QByteArray(90, 'x')}}, u"own"_s,
         u"HTTP 500 · out of "_s + QString(73, u'x'), u"NIM check failed · HTTP 500"_s},
    };
    for (const auto &[answer, model, message, statusLine] : cases) {
        serve(LLMProvider::Grok, {answer});
        llmNimModel.set(model);
        wait(brain.validateNimCredentials(Validation::Loud));
        EXPECT_EQ(brain.nimKey()->message(), message);
        EXPECT_EQ(status(), statusLine);
        EXPECT_EQ(brain.nimKey()->isOK(), message.startsWith(u"Valid"));
        EXPECT_EQ(brain.nimPopularModels().isEmpty(), !brain.nimKey()->isOK() || message.contains(u"none"));
        EXPECT_FALSE(brain.nimKey()->isBusy());
        EXPECT_EQ(server->requests().at(0).headers["authorization"], "Bearer local");
    }
}

TEST_F(BrainActions, aSilentNimValidationWithoutAnAddressOrAKeyFailsAtOnce)
{
    const struct { QString address, message; } cases[] = {
        {u"http://bad host"_s, u"Bad NIM base URL"_s},
        {u"https://nim.invalid"_s, u"API key required for cloud NIM (build.nvidia.com)"_s},
    };
    for (const auto &[address, message] : cases) {
        llmNimBaseURL.set(address);
        wait(brain.validateNimCredentials(Validation::Silent));
        EXPECT_EQ(brain.nimKey()->message(), message);
        EXPECT_FALSE(brain.nimKey()->isBusy());
    }
    EXPECT_EQ(status(), u"Starting…"_s);
}

TEST_F(BrainActions, aNimKeyIsKeptAsASecretAndShownMasked)
{
    serve(LLMProvider::Grok, {listing({"a/one"})});
    enter(brain.nimKey(), u" nvapi-12345\n"_s);
    ASSERT_TRUE(waitUntil([&] { return !brain.nimKey()->isBusy(); }));
    EXPECT_EQ(server->requests().at(0).headers["authorization"], "Bearer nvapi-12345");
    EXPECT_EQ(platform.secrets->value(u"brillhaven.llmNimAPIKey"_s), u"nvapi-12345"_s);
    brain.refreshNimKeyStatusFromStore();
    EXPECT_EQ(brain.nimKey()->message(), u"Key on file · nvapi-…2345 — tap Validate"_s);

    brain.nimKey()->save();
    EXPECT_EQ(llmNimAPIKey(), QString());
    EXPECT_EQ(brain.nimKey()->message(), u"Key cleared · local NIM may still work"_s);
}

TEST_F(BrainActions, aSavedKeyIsTestedAndTouchesHealthOnlyWhileItsServiceAnswers)
{
    serve(LLMProvider::Grok, {{.pieces = {stream("anthropic-text")}}, {.pieces = {stream("anthropic-text")}}, {.status = "401 No"}});
    KeyField *key = brain.serviceKey(LLMProvider::Claude);
    const auto hasEnded = [&] { return waitUntil([&] { return !key->isBusy(); }); };
    enter(key, u"sk-ant-0123456789"_s);
    brain.testService(u"claude"_s); // one is under way
    ASSERT_TRUE(hasEnded());
    EXPECT_EQ(key->message(), u"Claude responded · claude-sonnet-5"_s);
    EXPECT_EQ(paths(), QByteArrayList{"/anthropic/messages"});
    EXPECT_EQ(brain.llmFooterLabel(), u"llm…"_s);

    llmProvider.set(LLMProvider::Claude);
    enter(key, u"sk-ant-9876543210"_s);
    ASSERT_TRUE(hasEnded());
    EXPECT_TRUE(brain.llmHealthy());
    brain.testService(u"claude"_s);
    ASSERT_TRUE(hasEnded());
    EXPECT_FALSE(brain.llmHealthy());
    EXPECT_EQ(brain.llmStatusDetail(), key->message());
}

TEST_F(BrainActions, anOpenAIKeyIsSavedTestedAndCleared)
{
    serve(LLMProvider::Grok, {listing({"gpt-4o"})});
    enter(brain.openAIKey(), u"sk-0123456789abcdef"_s);
    EXPECT_TRUE(brain.openAIKey()->isOK() && brain.openAIKey()->draft().isEmpty());
    ASSERT_TRUE(waitUntil([&] { return !brain.openAIKey()->isBusy(); }));
    clear(brain.openAIKey());
    EXPECT_FALSE(brain.openAIKey()->isOK());
    EXPECT_TRUE(status().startsWith(u"Connected to OpenAI"));
    EXPECT_EQ(activity(), QStringList({u"OpenAI API key"_s, u"OpenAI test"_s, u"OpenAI API key cleared"_s}));

    brain.recheckOpenAIOAuth();
    ASSERT_TRUE(waitUntil([&] { return !brain.openAIKey()->isBusy(); }));
    EXPECT_EQ(brain.openAIKey()->message(), u"No ChatGPT login found. Run Sign in, or paste an API key."_s);
}

TEST_F(BrainActions, theOpenAISignInIsLookedAtAfterFourSeconds)
{
    signInToChatGPT();
    brain.beginOpenAIOAuthLogin();
    ASSERT_TRUE(waitUntil([&] { return status() == u"Already signed in via ChatGPT / Codex"; }));
    platform.time().advance(3999ms);
    EXPECT_TRUE(brain.openAIKey()->isBusy());
    platform.time().advance(1ms);
    finishBackgroundWork(brain);
    EXPECT_TRUE(!brain.openAIKey()->isBusy() && brain.openAIKey()->isOK());
}

TEST_F(BrainActions, theLabelsOfSavedKeysAreThereAtTheNextStart)
{
    enter(brain.quennetKey(), u"quennet-0123456789"_s);
    enter(brain.cursorCloudKey(), u"cursor-0123456789"_s);
    const AppState next;
    EXPECT_EQ(next.brain()->quennetKey()->label(), u"Quennet key saved (quennet…6789)"_s);
    EXPECT_EQ(next.brain()->cursorCloudKey()->label(), u"Cursor API key saved (cursor-…6789)"_s);

    clear(brain.quennetKey());
    clear(brain.cursorCloudKey());
    EXPECT_TRUE(brain.quennetKey()->label().startsWith(u"No Quennet key"));
    EXPECT_TRUE(brain.cursorCloudKey()->label().startsWith(u"No Cursor API key"));
}

TEST_F(BrainActions, aKeyThatCannotBeRemovedIsNotCalledCleared)
{
    for (const char *path : {".brillhaven/openai.env/a", ".brillhaven/quennet.env/a", ".brillhaven/cursor-cloud.env/a"})
        write(path, "a folder resists whoever runs the test");
    clear(brain.openAIKey());
    clear(brain.quennetKey());
    clear(brain.cursorCloudKey());
    for (const QString &message : {brain.openAIKey()->message(), brain.quennetKey()->message(), brain.cursorCloudKey()->message()})
        EXPECT_TRUE(message.startsWith(u"Could not remove")) << message.toStdString();
    EXPECT_EQ(activity(), QStringList());
}

TEST_F(BrainActions, openingThePageValidatesNimOnlyWhenItMayBeUsed)
{
    wait(brain.refreshBrainCredentialsOnOpen());
    EXPECT_EQ(brain.nimKey()->message(), u"Paste your NVIDIA / NGC API key below"_s);
    EXPECT_TRUE(waitUntil([&] { return brain.serviceKey(LLMProvider::Claude)->label() == "No Anthropic API key yet"_L1; }));

    serve(LLMProvider::Nim, {{.status = "500 Broken"}});
    llmNimModel.set(u"meta/llama-3.3-70b-instruct"_s);
    wait(brain.refreshBrainCredentialsOnOpen());
    EXPECT_EQ(brain.nimKey()->message(), u"HTTP 500"_s);
    EXPECT_EQ(llmNimModel(), u"meta/llama-3.1-8b-instruct"_s);
}

TEST_F(BrainActions, aRefusedKeyStaysInItsField)
{
    for (KeyField *field : {brain.openAIKey(), brain.serviceKey(LLMProvider::Claude), brain.quennetKey(), brain.cursorCloudKey()}) {
        enter(field, u"wrong"_s);
        EXPECT_FALSE(field->message().contains(u"saved"));
        EXPECT_EQ(field->draft(), u"wrong"_s);
        EXPECT_FALSE(field->hasKey());

        enter(field, field == brain.openAIKey() ? u"sk-0123456789abcdef"_s : u"sk-ant-0123456789abcdef"_s);
        EXPECT_TRUE(field->draft().isEmpty() && field->hasKey() && field->isOK());
        ASSERT_TRUE(waitUntil([&] { return platform.time().advance(1s), !field->isBusy(); }));
    }

    serve(LLMProvider::Grok, {{.status = "401 No"}});
    enter(brain.nimKey(), u"wrong"_s);
    ASSERT_TRUE(waitUntil([&] { return !brain.nimKey()->isBusy(); }));
    EXPECT_EQ(brain.nimKey()->draft(), u"wrong"_s);

    // The cloud lists its models for any key, also a wrong one.
    serve(LLMProvider::Nim, {listing({"a/one"}), {.status = "403 No"}, listing({"a/one"})});
    enter(brain.nimKey(), u"nvapi-wrong"_s);
    ASSERT_TRUE(waitUntil([&] { return !brain.nimKey()->isBusy(); }));
    EXPECT_EQ(brain.nimKey()->message(), u"Rejected — check API key"_s);
    EXPECT_TRUE(!brain.nimKey()->isOK() && !brain.llmHealthy());
}

TEST_F(BrainActions, slowAnswersDoNotOverwriteNewerOnes)
{
    const std::function<QCoro::Task<>()> actions[] = {
        [this] { return brain.validateNimCredentials(Validation::Silent); },
        [this] { return brain.refreshProviderModelList(); },
        [this] { return brain.probeBrain(); },
    };
    for (const auto &action : actions) {
        serve(LLMProvider::Nim, {{.end = TestAnswer::Hanging}, listing({"a/new"})});
        auto slow = action();
        ASSERT_TRUE(waitUntil([&] { return !server->requests().isEmpty(); }));
        wait(action());
        wait(std::move(slow));
        EXPECT_TRUE(brain.nimKey()->isOK() && !brain.nimKey()->isBusy() && brain.llmHealthy());
    }
    EXPECT_EQ(brain.providerModelIDs(), QStringList(u"a/new"_s));
}
