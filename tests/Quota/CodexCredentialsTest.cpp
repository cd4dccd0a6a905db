#include "Quota/Codex/CodexQuotaFetcher.h"

#include "Settings/ProviderAddresses.h"

#include "TestCredentials.h"

using namespace CodexQuotaFetcher;
using namespace Qt::StringLiterals;

struct CodexCredentials : TestCredentials
{
    const char *const file = ".codex/auth.json";

    QCoro::Task<CredentialsResult> refreshAt(const TestServer &server)
    {
        ProviderAddresses::current().refreshURL = server.url();
        return refresh(*loadCredentials({}), authFileURL({}));
    }
};

TEST_F(CodexCredentials, sayWhatIsMissingAndCloseTheFileToOthers)
{
    EXPECT_EQ(loadCredentials({}).error().message, u"Codex: not logged in — run `codex login`"_s);
    write(file, R"({"OPENAI_API_KEY": "sk-x"})");
    QFile::setPermissions(inHome(file), QFile::ReadOwner | QFile::WriteOwner | QFile::ReadOther);
    EXPECT_EQ(loadCredentials({}).error().message, u"Codex: auth.json has no OAuth tokens (API-key mode?)"_s);
    EXPECT_TRUE(isPrivate(file));
    EXPECT_EQ(parseCredentials(R"({"tokens": {"access_token": ""}})").error().message, u"Codex: auth.json has no access token"_s);
}

TEST_F(CodexCredentials, areDueTwoMinutesBeforeExpiryOrAfterEightDays)
{
    const QDateTime now = platform.clock->now();
    EXPECT_TRUE(needsRefresh({QString::fromLatin1(tokenExpiringIn(120))}, now));
    EXPECT_FALSE(needsRefresh({QString::fromLatin1(tokenExpiringIn(121))}, now));
    EXPECT_FALSE(needsRefresh({.accessToken = u"plain"_s, .lastRefresh = now.addDays(-8)}, now));
    EXPECT_TRUE(needsRefresh({.accessToken = u"plain"_s, .lastRefresh = now.addDays(-9)}, now));
    EXPECT_TRUE(needsRefresh({u"plain"_s}, now));
}

TEST_F(CodexCredentials, areRefreshedOnceForAllWhoAskAndTheRestOfTheFileStays)
{
    write(file, R"({"other": [1], "tokens": {"accessToken": "a1", "refreshToken": "r1", "id_token": "i1"}})");
    const TestServer server("200 OK", R"({"access_token": "a2", "refresh_token": "r2"})");
    auto first = refreshAt(server);
    auto second = refreshAt(server);
    EXPECT_EQ(wait(std::move(first))->accessToken, u"a2"_s);
    EXPECT_EQ(wait(std::move(second))->accessToken, u"a2"_s);

    ASSERT_EQ(server.requests().size(), 1);
    EXPECT_EQ(Json::parse(server.requests()[0].body)["refresh_token"_L1].toString(), u"r1"_s);
    EXPECT_EQ(Json::text(Json::parse(read(file))),
              R"({"last_refresh":"2026-01-05T09:00:00Z","other":[1],"tokens":{"accessToken":"a1","access_token":"a2",)"
              R"("id_token":"i1","refreshToken":"r1","refresh_token":"r2"}})");
    EXPECT_TRUE(isPrivate(file));
}

TEST_F(CodexCredentials, stayAsTheyAreWhenRefusedOrWhenTheToolWasFaster)
{
    signInToChatGPT();
    const QByteArray before = read(file);
    const TestServer server({{.status = "400 Bad", .pieces = {"{}"}}, {.pieces = {R"({"access_token": "a2"})"}}});
    EXPECT_EQ(wait(refreshAt(server)).error().message, u"Codex: token refresh failed (HTTP 400) — run `codex login`"_s);
    EXPECT_EQ(read(file), before);

    auto late = refreshAt(server);
    const QByteArray theTools = R"({"tokens": {"access_token": "a9", "refresh_token": "r9"}})";
    write(file, theTools);
    EXPECT_EQ(wait(std::move(late)).error().message, u"Codex: credentials changed during refresh — retry quota check"_s);
    EXPECT_EQ(read(file), theTools);
}
