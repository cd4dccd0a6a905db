#include "Agent/Loop/RivuderoToolLoop.h"

#include "Settings/BrainSettings.h"
#include "Voice/Credentials/APIKeyStore.h"

#include "TestCredentials.h"
#include "Voice/Brains/CloudModelSetting.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

namespace {

struct SuperFastMode : TestCredentials
{
    static QString inPlaceOf(const QString &model)
    {
        llmCloudModel.set(model);
        return RivuderoToolLoop::superFastCloudModelOverride().value_or(QString());
    }
};

} // namespace

TEST_F(SuperFastMode, picksAQuickerModelThatTheCredentialsReach)
{
    llmProvider.set(LLMProvider::OpenAI);
    superFastMode.set(true);
    EXPECT_EQ(inPlaceOf(u"gpt-4o"_s), QString());

    EXPECT_TRUE(APIKeyStore::saveAPIKey("sk-"_L1 + QString(40, u'a')));
    EXPECT_EQ(inPlaceOf(u"gpt-4o"_s), u"gpt-4o-mini"_s);
    EXPECT_EQ(inPlaceOf(u"gpt-5.5"_s), QString());

    signInToChatGPT();
    APIKeyStore::clearOAuthCache();
    EXPECT_EQ(inPlaceOf(u"gpt-5.6-Terra"_s), QString());
    EXPECT_EQ(inPlaceOf(u"gpt-5.5"_s), u"gpt-5.6-luna"_s);

    superFastMode.set(false);
    EXPECT_EQ(inPlaceOf(u"gpt-5.5"_s), QString());
}
