#include "Settings/BrainSettings.h"

#include "Settings/SettingsTest.h"
#include "TestVariable.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using BrainSettings = SettingsTest;

TEST_F(BrainSettings, replaceAnEarlierDefaultOnlyOnce)
{
    const QString stuck = u"meta/llama-3.3-70b-instruct"_s;
    expectReads(llmNimModel, {{u' ' + stuck, u"meta/llama-3.1-8b-instruct"_s}, {stuck, stuck}});
    expectReads(superFastMode, {{true, false}, {true, true}});
}

TEST_F(BrainSettings, keepWhatIsChosenBeforeTheFirstRead)
{
    superFastMode.set(true);
    llmNimModel.set(u"z-ai/glm5"_s);
    EXPECT_TRUE(superFastMode());
    EXPECT_EQ(llmNimModel(), u"z-ai/glm5"_s);
}

TEST_F(BrainSettings, giveTheCompanionTheMainProviderUntilItHasItsOwn)
{
    llmProvider.set(LLMProvider::Claude);
    expectReads(hudLlmProvider, {{{}, LLMProvider::Claude}, {u"gone"_s, LLMProvider::Claude}});
    hudLlmProvider.set(LLMProvider::Nim);
    EXPECT_EQ(hudLlmProvider(), LLMProvider::Nim);
}

TEST_F(BrainSettings, takeTheNimKeyFromTheEnvironmentWhileThereIsNone)
{
    const TestVariable blank("NVIDIA_API_KEY", " ");
    const TestVariable third("NGC_API_KEY", " third\n");
    expectReads(llmNimAPIKey, {{u"  "_s, u"third"_s}});
    const TestVariable second("NVIDIA_API_KEY", "second");
    EXPECT_EQ(llmNimAPIKey(), u"second"_s);
    llmNimAPIKey.set(u" first "_s);
    EXPECT_EQ(llmNimAPIKey(), u"first"_s);
}

TEST_F(BrainSettings, rememberRecentBrainsWholeOrNotAtAll)
{
    const QList<BrainChoice> recents = {{u"grok"_s, u"grok-4.5"_s}};
    brainRecents.set(recents);
    EXPECT_EQ(store.bytes(brainRecents.key), QByteArray(R"([{"model":"grok-4.5","providerRaw":"grok"}])"));
    EXPECT_EQ(brainRecents(), recents);
    expectReads(brainRecents, {{QByteArray(R"([{"model":"a","providerRaw":"b"},{"model":"c"}])"), {}}});
}

TEST_F(BrainSettings, knowNimAddresses)
{
    EXPECT_EQ(normalizeNimBaseURL(u" \n"_s), llmNimBaseURL());
    EXPECT_EQ(normalizeNimBaseURL(u" http://host/v1/ "_s), u"http://host/v1"_s);
    EXPECT_EQ(normalizeNimBaseURL(u"http://host/api"_s), u"http://host/api/v1"_s);
    EXPECT_TRUE(isOwnMachine(u"http://LOCALHOST:8000/v1"_s));
    EXPECT_FALSE(isOwnMachine(llmNimBaseURL()));
}

TEST_F(BrainSettings, knowTheModelsOfTheSubscription)
{
    for (const QString &model : {u" GPT-5.4-mini "_s, u"gpt-5.5"_s, u"gpt-5.6-sol"_s, u"gpt-5.3-codex-spark"_s, u"codex-auto-review"_s})
        EXPECT_TRUE(isCodexSubscriptionModel(model)) << model.toStdString();
    for (const QString &model : {u"gpt-4o"_s, u"gpt-5.6"_s, u" "_s})
        EXPECT_FALSE(isCodexSubscriptionModel(model)) << model.toStdString();

    platform.preferences->standard().set(u"bh.codexModelCatalog", QStringList{u"GPT-4o"_s});
    EXPECT_TRUE(isCodexSubscriptionModel(u"gpt-4o"_s));
    EXPECT_FALSE(isCodexSubscriptionModel(u"gpt-4o"_s, QStringList()));
}
