#include "Settings/BrainSettings.h"

#include "TestCredentials.h"
#include "Voice/Brains/CloudModelSetting.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using CloudModel = TestCredentials;

static const QString spark = u"gpt-5.3-codex-Spark"_s;

TEST_F(CloudModel, storesNoDefaultForWhoeverSignsInLater)
{
    EXPECT_EQ(llmCloudModel(), u"gpt-4o-mini"_s);
    signInToChatGPT();
    EXPECT_EQ(llmCloudModel(), u"gpt-5.6-luna"_s);
    EXPECT_FALSE(liveStore().value(llmCloudModel.key));
}

TEST_F(CloudModel, movesASubscriberOffAnOldModelOnce)
{
    signInToChatGPT();
    llmCloudModel.set(u" GPT-4O "_s);
    EXPECT_EQ(llmCloudModel(), u"gpt-5.6-sol"_s);
    llmCloudModel.set(u"gpt-4o"_s);
    EXPECT_EQ(llmCloudModel(), u"gpt-4o"_s);
}

TEST_F(CloudModel, keepsTheRetiredModelOnlyForAKeyWithoutSignIn)
{
    llmCloudModel.set(spark);
    EXPECT_EQ(llmCloudModel(), u"gpt-5.6-sol"_s);

    const TestVariable key("OPENAI_API_KEY", "sk-test");
    llmCloudModel.set(spark);
    EXPECT_EQ(llmCloudModel(), spark);

    signInToChatGPT();
    EXPECT_EQ(llmCloudModel(), u"gpt-5.6-sol"_s);
}
