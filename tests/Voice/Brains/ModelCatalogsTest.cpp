#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"

#include "Voice/Brains/TestBrains.h"

using namespace Qt::StringLiterals;

using ProviderCLIModelCatalogTest = TestBrains;

TEST_F(ProviderCLIModelCatalogTest, remembersWhatTheSubscriptionServes)
{
    signInToChatGPT();
    serve(LLMProvider::Local, {{.pieces = {R"({"models":[{"slug":"gpt-6-sol"},{"slug":"inner","visibility":"hide"}]})"}}, {"500 Oops"}});
    EXPECT_EQ(*wait(ProviderCLIModelCatalog::load(LLMProvider::OpenAI)), QStringList{u"gpt-6-sol"_s});
    EXPECT_EQ(*wait(ProviderCLIModelCatalog::load(LLMProvider::OpenAI)), BrainService::of(LLMProvider::OpenAI).models);
    EXPECT_TRUE(BrillhavenSettings::isCodexSubscriptionModel(u"gpt-6-sol"_s));
}

TEST_F(ProviderCLIModelCatalogTest, asksNobodyWithoutACredentialOrOnceCancelled)
{
    serve(LLMProvider::Local, {{}});
    EXPECT_EQ(wait(ProviderCLIModelCatalog::load(LLMProvider::Grok))->first(), u"grok-4.5"_s);
    std::stop_source stop;
    stop.request_stop();
    EXPECT_FALSE(wait(ProviderCLIModelCatalog::load(LLMProvider::Local, stop.get_token())));
    EXPECT_TRUE(paths().isEmpty());
}

TEST(NimModelCatalogPolicy, readsBothShapesOfAList)
{
    EXPECT_EQ(NimModelCatalogPolicy::parseModelIds(R"({"data":[{"id":" a "},{"id":"a"},{},{"id":"b"}]})").join(u','), u"a,b"_s);
    EXPECT_EQ(NimModelCatalogPolicy::parseModelIds(R"({"models":[{"name":"c"}]})").join(u','), u"c"_s);
}

TEST(NimModelCatalogPolicy, offersTheServicesOwnVariantsAndNeverOneThatHangs)
{
    const QString large = u"mistralai/mistral-large-3-675b"_s, hanging = u"meta/Llama-3.3-70B-instruct"_s;
    const QStringList available{u"x/embed-small"_s, large + u"-2512"_s, large, hanging, u"x/listed"_s};
    const QStringList presets{hanging, u"x/unlisted"_s, u"x/listed"_s, u"z-ai/glm5"_s};

    const QStringList models = NimModelCatalogPolicy::popularModels(available, presets, hanging, 14);
    EXPECT_EQ(models, (QStringList{large, u"x/listed"_s, large + u"-2512"_s})); // nothing that the server lacks
    EXPECT_EQ(NimModelCatalogPolicy::popularModels({}, presets, u"x/listed"_s, 2).join(u','), u"x/listed,meta/llama-3.1-8b-instruct"_s);
    const QStringList alike{u"mistralai/mistral-nemotron"_s, u"nv/mistral-nemo-12b-instruct"_s};
    EXPECT_EQ(NimModelCatalogPolicy::popularModels(alike, {u"mistralai/mistral-nemo"_s}, {}, 14).last(), alike.last());
    EXPECT_EQ(NimModelCatalogPolicy::displayLabel(large), u"Mistral Large 3 · mistral-large-3-675b"_s);
    EXPECT_EQ(NimModelCatalogPolicy::displayLabel(u"x/listed"_s), u"listed"_s);
}
