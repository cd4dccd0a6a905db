#include "Quota/Grok/GrokQuotaFetcher.h"

#include "TestCredentials.h"

using namespace GrokQuotaFetcher;
using namespace Qt::StringLiterals;

using GrokCredentials = TestCredentials;

TEST_F(GrokCredentials, preferTheSessionOfTheAuthenticationService)
{
    QProcessEnvironment env;
    env.insert(u"GROK_HOME"_s, u"~/other"_s);
    EXPECT_EQ(loadCredentials(env).error().message, u"Grok: not logged in — run `grok login`"_s);

    write("other/auth.json", R"({"https://accounts.x.ai/sign-in": {"key": "old"},
        "https://auth.x.ai::1": {"key": "new", "principal_type": "TeAm", "email": "wren@example.org", "expires_at": 5}})");
    const auto found = loadCredentials(env);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->accessToken, u"new"_s);
    EXPECT_EQ(found->email, u"wren@example.org"_s);
    EXPECT_TRUE(found->isTeamPrincipal);
    EXPECT_FALSE(found->expiresAt);
}

TEST_F(GrokCredentials, skipEntriesWithoutAToken)
{
    EXPECT_EQ(parseCredentials(R"({"https://auth.x.ai::1": {"key": ""}, "x/sign-in": {"key": "old"}})")->accessToken, u"old"_s);
    EXPECT_EQ(parseCredentials(R"({"elsewhere": {"key": "k"}})").error().message,
              u"Grok: auth.json has no usable token — run `grok login`"_s);
    EXPECT_EQ(parseCredentials("[]").error().kind, QuotaFetchError::ParseFailed);
}
