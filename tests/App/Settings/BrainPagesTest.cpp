#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Settings/Brain/AdvancedBrainPage.h"
#include "App/Settings/Brain/BasicBrainPage.h"
#include "App/Settings/Brain/LocalModelPage.h"
#include "App/Settings/Brain/NimKeyPage.h"
#include "App/Settings/Brain/NimModelPage.h"
#include "App/Settings/Companion/HudPage.h"
#include "Settings/BrainSettings.h"
#include "System/LocalStackService.h"
#include "Voice/Brains/BrainSwitchPolicy.h"

#include "BackgroundWork.h"
#include "TestCredentials.h"
#include "TestServer.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

struct BrainPages : TestCredentials
{
    TestServer server{"200 OK", R"({"data":[{"id":"z-ai/glm5"},{"id":"meta/llama-3.1-8b-instruct"}]})"};
    AppState app;
    BrainState &brain = *app.brain();

    void TearDown() override { finishBackgroundWork(app); }
};

TEST_F(BrainPages, showEachOthersModeButOnlyTheAdvancedOneConfirmsIt)
{
    BasicBrainPage basic(app);
    AdvancedBrainPage advanced(app);
    QString badge;
    QObject::connect(&advanced, &SettingsPage::changed, [&] { badge = advanced.modeBadge(); });
    app.activity()->setStatusMessage({});

    basic.selectMode(u"fast"_s);
    EXPECT_EQ(badge, u"Super Fast"_s);
    EXPECT_EQ(app.activity()->statusMessage(), QString());
    advanced.selectMode(u"smart"_s);
    EXPECT_EQ(basic.mode(), u"smart"_s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Super Smart mode on"_s);
}

TEST_F(BrainPages, sendTheKeyToNoHalfTypedAddress)
{
    llmProvider.set(LLMProvider::Nim);
    llmNimAPIKey.set(u"nvapi-secret-key"_s);
    {
        NimModelPage page(app);
        page.editBaseURL(u"h"_s);
        EXPECT_EQ(page.baseURL(), u"h"_s);
        EXPECT_EQ(llmNimBaseURL(), page.cloudBaseURL());
        EXPECT_FALSE(brain.nimKey()->isBusy());
        page.editBaseURL(server.url().toString());
    }
    EXPECT_EQ(llmNimBaseURL(), server.url().toString() + "v1"_L1);
    EXPECT_TRUE(waitUntil([this] { return brain.llmHealthy() && !brain.nimKey()->isBusy(); }));
}

TEST_F(BrainPages, showTheFirstPopularNimModelWithoutChoosingIt)
{
    llmProvider.set(LLMProvider::Nim);
    const NimKeyPage page(app);
    EXPECT_FALSE(page.canSave());
    brain.setNimDiscoveredModels({u"a/one"_s, u"a/two"_s, u"a/rare"_s});
    brain.setNimPopularModels({u"a/one"_s, u"a/two"_s});
    EXPECT_TRUE(page.models().isEmpty());

    brain.nimKey()->setIsOK(true);
    EXPECT_EQ(page.shownModel(), u"a/one"_s);
    EXPECT_EQ(page.catalogCaption(), u"Popular from your NIM catalog · 2 of 3 · full id: meta/llama-3.1-8b-instruct"_s);
    const NimKeyPage inTheFold(app);
    EXPECT_EQ(inTheFold.models().size(), 2);
}

TEST_F(BrainPages, chooseAModelOnDiskByWhatItsServerCallsIt)
{
    llmProvider.set(LLMProvider::Local);
    llmLocalBaseURL.set(server.url().toString() + "v1"_L1);
    brain.setLlmDiskModels({{.displayName = u"Tiny"_s, .serverId = u"tiny:1b"_s, .sizeBytes = 1 << 20},
                            {.displayName = u"Tiny"_s, .serverId = u"twin"_s, .sizeBytes = 1 << 20}});
    LocalModelPage page(app);
    EXPECT_EQ(page.selectedDiskChip(), QString());
    page.pickDiskChip(u"Gone · 2G"_s);
    page.pickDiskChip(page.diskChips().last());
    EXPECT_EQ(llmLocalModel(), u"tiny:1b"_s);
    EXPECT_EQ(page.selectedDiskChip(), u"Tiny · 1M"_s);
    llmLocalModel.set(u"Tiny"_s); // as after a launch
    EXPECT_EQ(page.selectedDiskChip(), u"Tiny · 1M"_s);
    EXPECT_TRUE(waitUntil([this] { return !brain.llmStatusDetail().isEmpty(); }));
}

TEST_F(BrainPages, offerAServerThatAnswersAtAnotherAddress)
{
    const QString address = server.url().toString() + "v1"_L1;
    llmProvider.set(LLMProvider::Local);
    LocalStackService::shared().setRuntimes({{.kind = RuntimeKind::Ollama, .endpoint = u"http://127.0.0.1:1/v1"_s},
                                             {.kind = RuntimeKind::LMStudio, .online = true, .endpoint = address}});
    BasicBrainPage page(app);
    EXPECT_EQ(page.otherServer(), "LM Studio is online at "_L1 + address);
    llmLocalBaseURL.set(u"https://openrouter.ai/api/v1"_s);
    brain.setLlmHealthy(true);
    EXPECT_EQ(page.providers().value(1).title, u"OpenRouter"_s);
    EXPECT_TRUE(BrainSwitchPolicy::activeLabel({LLMProvider::Local, u"m"_s}).startsWith(u"OpenRouter"_s));
    EXPECT_EQ(page.otherServer(), "LM Studio is online at "_L1 + address) << "a server on this machine can be had again";
    page.useOtherServer();
    EXPECT_EQ(page.otherServer(), QString());
    EXPECT_TRUE(waitUntil([this] { return brain.llmHealthy() && brain.llmDiscoveredModels().size() == 2; }));
}

TEST_F(BrainPages, offerTheFloatingHeadWhatTheUsersServerHas)
{
    llmProvider.set(LLMProvider::Claude);
    llmLocalBaseURL.set(server.url().toString() + "v1"_L1);
    HudPage page(app);
    page.setUsesSharedBrain(false);
    page.selectProvider(u"local"_s);
    EXPECT_TRUE(waitUntil([&] { return page.model() == u"z-ai/glm5"_s; })) << "and no guess";
    EXPECT_EQ(page.models().size(), 2);
    hudLlmModel.set(u"qwen3:32b"_s); // as a former version did
    const HudPage again(app);
    EXPECT_TRUE(waitUntil([&] { return again.model() == u"z-ai/glm5"_s; }));
    page.selectProvider(u"claude"_s);
    EXPECT_FALSE(page.models().contains(u"z-ai/glm5"_s));
}
