#include "Voice/Brains/ChatCompletionsClient.h"

#include "Voice/Credentials/APIKeyStore.h"

#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/CloudModelSetting.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/TestBrains.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

using BrainHealth = TestBrains;

static QString health()
{
    const Health found = wait(probe());
    return u"%1 [%2] %3"_s.arg(found.online ? u"on" : found.isUntested ? u"untested" : u"off", found.footerLabel, found.detail);
}

TEST_F(BrainHealth, ofOpenAIFollowsCredentialsAndModel)
{
    BrillhavenSettings::llmProvider.set(LLMProvider::OpenAI);
    EXPECT_EQ(health(), u"off [no key] No OpenAI key — set API key or sign in for cloud brain"_s);
    BrillhavenSettings::llmCloudModel.set(u"gpt-5.6-sol"_s);
    EXPECT_EQ(health(), u"off [no oauth] No Codex login — Sign in with ChatGPT for Sol/Spark"_s);
    EXPECT_FALSE(isConfigured());

    signInToChatGPT();
    EXPECT_EQ(health(), u"on [sol] Codex OAuth · gpt-5.6-sol"_s);
    BrillhavenSettings::llmCloudModel.set(u"gpt-4o"_s);
    EXPECT_EQ(health(), u"on [luna] Codex OAuth · gpt-5.6-luna"_s);
    EXPECT_TRUE(APIKeyStore::saveAPIKey(u"sk-platform"_s));
    EXPECT_EQ(health(), u"on [gpt-4o] OpenAI ready · gpt-4o"_s);
}

TEST_F(BrainHealth, tellsNoPasswordOfAnAddress)
{
    for (const char *address : {"http://ann:secret@gpu.lan:8080/v1", "ann:secret@gpu.lan:8080/v1", "http://ann:sec#ret@gpu.lan:8080/v1",
                                "http://ann:12#34@gpu.lan:8080/v1", "http://ann:se/cret@gpu.lan:8080/v1", "http://ann:s@cret@gpu.lan:8080/v1"})
        EXPECT_TRUE(QStringList({u"http://gpu.lan:8080/v1"_s, u"gpu.lan:8080/v1"_s}).contains(HudBrainPolicy::shownAddress(QString::fromLatin1(address)))) << address;
    EXPECT_EQ(HudBrainPolicy::shownAddress(u"https://ai.test/@cf/v1"_s), u"https://ai.test/@cf/v1"_s);

    BrillhavenSettings::llmProvider.set(LLMProvider::Local);
    BrillhavenSettings::llmLocalBaseURL.set(u"http://ann:secret@brain.invalid:8080"_s);
    const QString found = health();
    EXPECT_TRUE(found.contains(u"The server at brain.invalid:8080 doesn't answer at http://brain.invalid:8080/v1"_s)) << found.toStdString();
}

TEST_F(BrainHealth, ofALocalServerComesFromItsList)
{
    serve(LLMProvider::Local, {{.pieces = {R"({"data":[{"id":"qwen3.5:35b"}]})"}}, {.pieces = {"{}"}}, {"500 Oops"}, {"401 No"}});
    EXPECT_EQ(health(), u"on [qwen3.5:35b] Local LLM online · qwen3.5:35b"_s);
    EXPECT_TRUE(health().endsWith(u"/local/ — model “qwen3.5:35b” may not be loaded"_s));
    EXPECT_TRUE(health().endsWith(u"/local/ lists no models — HTTP 500"_s));
    EXPECT_EQ(health(), u"off [llm off] Check the API key — HTTP 401"_s);
    EXPECT_EQ(paths().first(), "/local/models");
    server.reset();
    EXPECT_EQ(health(), u"off [llm off] Local LLM offline — start Ollama/LM Studio and load qwen3.5:35b"_s);
    BrillhavenSettings::llmLocalBaseURL.set(u"nowhere"_s);
    EXPECT_EQ(health(), u"off [llm off] Bad local LLM URL: nowhere"_s);
    {
        const TestVariable proxy("all_proxy", "http://127.0.0.1:1"), excepted("no_proxy", "");
        BrillhavenSettings::llmLocalBaseURL.set(u"http://gpu.invalid/v1"_s);
        EXPECT_EQ(health(), u"off [llm off] The proxy 127.0.0.1:1 lets nothing through to gpu.invalid."_s);
    }
    BrillhavenSettings::llmProvider.set(LLMProvider::Nim);
    BrillhavenSettings::llmNimBaseURL.set({});
    EXPECT_TRUE(health().startsWith(u"off [nim off] NVIDIA NIM needs an API key"_s));
}

TEST_F(BrainHealth, aLocalServersAddressIsTakenAsPeopleWriteIt)
{
    const struct { const char *typed, *meant; } cases[] = {
        {" http://localhost:11434/ ", "http://localhost:11434/v1"}, {"localhost:1234", "http://localhost:1234/v1"},
        {"192.168.0.7:8080/v1", "http://192.168.0.7:8080/v1"}, {"openrouter.ai/api/v1", "https://openrouter.ai/api/v1"}, {"nas.local/v1", "http://nas.local/v1"}, {"gpu-box:8000", "http://gpu-box:8000/v1"},
        {"http://127.0.0.1:8080/v1/chat/completions", "http://127.0.0.1:8080/v1"},
        {"http://127.0.0.1:11434/api/chat", "http://127.0.0.1:11434/v1"},
        {"https://openrouter.ai/api/v1", "https://openrouter.ai/api/v1"}, {"https://llm.test/openai/", "https://llm.test/openai/"},
    };
    BrillhavenSettings::llmProvider.set(LLMProvider::Local);
    for (const auto &[typed, meant] : cases) {
        BrillhavenSettings::llmLocalBaseURL.set(QLatin1String(typed));
        EXPECT_EQ(config().baseURL, QLatin1String(meant));
    }
    serve(LLMProvider::Local, {{.pieces = {"<title>My pages</title>"}}});
    EXPECT_TRUE(health().startsWith(u"off [llm off] "_s)) << "Any page would pass for a model's server";
}

TEST_F(BrainHealth, aRefusedKeyIsNotGreenThoughTheServerListsItsModels)
{
    const TestAnswer list{.pieces = {R"({"data":[{"id":"qwen3.5:35b"}]})"}};
    serve(LLMProvider::Local, {{"401 No"}, list, {.pieces = {stream("chat-completions-text")}}, list});
    EXPECT_FALSE(wait(chatBody({})));
    EXPECT_TRUE(health().startsWith("off [key refused]"_L1));
    EXPECT_TRUE(wait(chatBody({})));
    EXPECT_TRUE(health().startsWith("on "_L1));
}

TEST_F(BrainHealth, ofClaudeWantsARealAnswerToThisKey)
{
    serve(LLMProvider::Claude, {{.pieces = {stream("anthropic-text")}}});
    EXPECT_EQ(health(), u"off [no claude] Claude needs an Anthropic API key — paste it under Claude in Settings → Brain"_s);
    EXPECT_TRUE(BrainService::of(LLMProvider::Claude).saveKey(u"sk-ant-first"_s));
    ASSERT_TRUE(wait(chatBody({})));
    EXPECT_EQ(health(), u"on [claude] Claude Messages responded recently · claude-sonnet-5"_s);
    EXPECT_TRUE(BrainService::of(LLMProvider::Claude).saveKey(u"sk-ant-second"_s));
    EXPECT_EQ(health(), u"untested [untested] Anthropic API key found — not tested · use Test in Settings"_s);
}

TEST_F(BrainHealth, aNewServerGetsAModelThatItHasAndNoOthersKey)
{
    using namespace BrillhavenSettings;
    llmLocalBaseURL.set(u"https://openrouter.ai/api/v1"_s);
    llmLocalModel.set(u"anthropic/claude-sonnet-4.5"_s);
    llmLocalAPIKey.set(u"sk-or-1"_s);
    serve(LLMProvider::Local, {{.pieces = {R"({"data":[{"id":"nomic-embed"},{"id":"bge-m3"},{"id":"qwen3:8b"}]})"}}});
    EXPECT_EQ(health(), u"on [qwen3:8b] Local LLM online · qwen3:8b"_s);
    EXPECT_FALSE(server->requests()[0].headers.contains("authorization"));
    llmLocalBaseURL.set(u"https://openrouter.ai/api/v1/"_s);
    EXPECT_EQ(Brain::fromSettings().model, u"anthropic/claude-sonnet-4.5"_s);
    EXPECT_EQ(config().bearer, u"sk-or-1"_s);
}

TEST_F(BrainHealth, namesWhoeverDoesNotAnswer)
{
    const struct { QString address, named; } cases[] = {
        {u"http://127.0.0.1:1/v1"_s, u"Local LLM"_s}, {u"https://openrouter.ai/api/v1"_s, u"OpenRouter"_s},
        {u"http://gpu-box:8000/v1"_s, u"The server at gpu-box:8000"_s}};
    for (const auto &[address, named] : cases)
        EXPECT_TRUE(BrainService::of(Brain{.provider = LLMProvider::Local, .baseURL = address}).absence.line.startsWith(named));
}

TEST_F(BrainHealth, warmingUpOpensTheConnectionWithoutTheKey)
{
    BrillhavenSettings::llmLocalAPIKey.set(u"secret"_s);
    serve(LLMProvider::Local, {{}});
    warmConnection();
    ASSERT_TRUE(waitUntil([this] { return !paths().isEmpty(); }));
    EXPECT_FALSE(server->requests()[0].headers.contains("authorization"));
    health(); // by now the answer has come
}
