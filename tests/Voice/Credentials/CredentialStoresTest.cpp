#include "Platform/Children/ChildProcess.h"
#include "Settings/BrainSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"
#include "Voice/Credentials/QuennetKeyStore.h"

#include "BackgroundWork.h"
#include "FakeAlerts.h"
#include "FakeOpener.h"
#include "TestCredentials.h"
#include "Voice/Brains/CloudModelSetting.h"

using namespace Qt::StringLiterals;

using CredentialStores = TestCredentials;

TEST_F(CredentialStores, takeTheEnvironmentThenTheSavedKeyThenTheSignIn)
{
    EXPECT_EQ(APIKeyStore::authStatus().kind, APIKeyStore::AuthStatus::None);
    signInToChatGPT();
    EXPECT_EQ(APIKeyStore::authStatus().label, u"ChatGPT / Codex OAuth"_s);
    EXPECT_EQ(BrillhavenSettings::llmCloudModel(), u"gpt-5.6-sol"_s);

    EXPECT_EQ(*APIKeyStore::saveAPIKey(u" sk-saved-0123456789\n"_s), u"API key saved (sk-save…6789)."_s);
    EXPECT_TRUE(isPrivate(".brillhaven/openai.env"));
    EXPECT_EQ(APIKeyStore::openAIAPIKey(), u"sk-saved-0123456789"_s);

    EXPECT_FALSE(APIKeyStore::saveAPIKey(u"sk-or-v1-0123456789"_s));
    EXPECT_FALSE(APIKeyStore::saveAPIKey(u"sk-ant-0123456789"_s));
    EXPECT_EQ(APIKeyStore::openAIAPIKey(), u"sk-saved-0123456789"_s);

    const TestVariable key("OPENAI_API_KEY", " sk-short ");
    EXPECT_EQ(APIKeyStore::authStatus().label, u"API key from environment (••••)"_s);
    key.set("  ");
    APIKeyStore::clearAPIKey();
    EXPECT_FALSE(APIKeyStore::openAIAPIKey());
}

TEST_F(CredentialStores, keepAKeyWrittenByHandWhenAnotherIsRefused)
{
    write(".brillhaven/quennet.env", "# QUENNET_API_KEY=old\r\nOTHER=1\r\nexport QUENNET_API_KEY=\"by=hand\"\r\n");
    EXPECT_EQ(QuennetKeyStore::saveAPIKey(u" "_s).error().sentence, u"Quennet API key was empty."_s);
    for (const QString &key : {u"twelve-chars"_s, u"long-enough-key\nOTHER=2"_s})
        EXPECT_EQ(QuennetKeyStore::saveAPIKey(key).error().sentence, u"That does not look like a Quennet API key."_s);
    EXPECT_EQ(QuennetKeyStore::apiKey(), u"by=hand"_s);
}

TEST_F(CredentialStores, findTheKeyInWhatWasPastedUnseen)
{
    for (const QString &pasted : {u"sk-ant-0123\n  456789 \n"_s, u"“sk-ant-0123456789”"_s, u"'sk-ant-0123456789'"_s,
                                  u"export ANTHROPIC_API_KEY=\"sk-ant-0123456789\";\n"_s}) {
        ASSERT_TRUE(BrainService::of(LLMProvider::Claude).saveKey(pasted));
        EXPECT_EQ(BrainService::of(LLMProvider::Claude).keyFile->savedKey(), u"sk-ant-0123456789"_s);
    }
}

TEST_F(CredentialStores, neverCallAKeySavedThatIsNot)
{
    write(".brillhaven", "a file in the place of the folder");
    EXPECT_EQ(APIKeyStore::saveAPIKey(u"sk-0123456789abc"_s).error().sentence, u"Could not save the OpenAI API key."_s);
    EXPECT_EQ(QuennetKeyStore::saveAPIKey(u"0123456789abc"_s).error().sentence, u"Could not save the Quennet API key."_s);
    EXPECT_EQ(BrainService::of(LLMProvider::Claude).saveKey(u"sk-ant-0123456789"_s).error().sentence, u"Could not save the Anthropic API key."_s);
}

TEST_F(CredentialStores, findClaudesSignInUntilItExpiresAndAKeyOnceItIsSaved)
{
    const QByteArray soon = QByteArray::number(platform.clock->now().toMSecsSinceEpoch() + 1000);
    write(".claude/.credentials.json", R"({"claudeAiOauth": {"accessToken": "t", "expiresAt": )" + soon + "}}");
    EXPECT_TRUE(ClaudeCredentialStore::hasCredential());
    platform.time().advance(std::chrono::seconds(1));
    EXPECT_FALSE(ClaudeCredentialStore::hasCredential());
    const BrainService &claude = BrainService::of(LLMProvider::Claude);
    EXPECT_EQ(claude.saveKey(u"sk-0123456789"_s).error().sentence, u"That is no Anthropic API key: they begin with sk-ant-."_s);
    EXPECT_TRUE(claude.saveKey(u" sk-ant-0123456789"_s));
    EXPECT_EQ(claude.keyStatus(), u"Anthropic API key saved (sk-ant-…6789)"_s);
    EXPECT_TRUE(ClaudeCredentialStore::hasCredential());
}

TEST_F(CredentialStores, refreshTheSignInOnlyWhenDueOrForcedAndKeepItIfThatFails)
{
    using enum APIKeyStore::Refresh;
    const TestServer server({{.status = "500 Oops"}, {.pieces = {R"({"access_token": "new"})"}}});
    ProviderAddresses::current().refreshURL = server.url();
    const QString stored = QString::fromLatin1(signInToChatGPT());
    EXPECT_EQ(wait(APIKeyStore::oauthAccessToken(WhenDue)), stored);
    EXPECT_TRUE(server.requests().isEmpty());
    EXPECT_EQ(wait(APIKeyStore::oauthAccessToken(Forced)), stored);
    platform.time().advance(std::chrono::hours(1));
    EXPECT_EQ(wait(APIKeyStore::oauthAccessToken(WhenDue)), u"new"_s);
}

TEST_F(CredentialStores, testAKeyWithoutShowingIt)
{
    const TestServer server({{.status = "401 No", .pieces = {R"({"error": {"message": "Wrong: sk-0123456789abc"}})"}}, {}});
    ProviderAddresses::current().openAI = server.url().toString();
    EXPECT_TRUE(APIKeyStore::saveAPIKey(u"sk-0123456789abc"_s));
    EXPECT_EQ(wait(APIKeyStore::testConnection()).error().sentence, u"OpenAI test failed — HTTP 401: Wrong: ••••"_s);
    EXPECT_EQ(*wait(APIKeyStore::testConnection()), u"Connected to OpenAI · API key saved (sk-0123…9abc)"_s);
}

TEST_F(CredentialStores, signInThroughTheToolOnlyAfterTheUserAgreed)
{
    auto &alerts = platform.use<FakeAlerts>(platform.alerts);
    auto &opener = platform.use<FakeOpener>(platform.opener);
    const TestVariable path("PATH", inHome("wren's").toUtf8());
    write("wren's/claude", "#!/bin/sh\necho \"ran $*\"\n");
    QFile::setPermissions(inHome("wren's/claude"), QFile::ReadOwner | QFile::ExeOwner);

    alerts.answer = 1;
    EXPECT_EQ(wait(ClaudeCredentialStore::beginOAuthLogin()).error().sentence, u"Claude connect cancelled."_s);
    EXPECT_EQ(wait(APIKeyStore::beginOAuthLogin()).error().sentence, u"Codex connect cancelled."_s);
    EXPECT_TRUE(opener.terminalCommands.isEmpty());

    alerts.answer = 0;
    EXPECT_TRUE(wait(ClaudeCredentialStore::beginOAuthLogin())->startsWith(u"Opened Terminal for `claude auth login`"_s));
    const auto ran = wait(ChildProcess::run({opener.terminalCommands.value(0).value(2)}));
    ASSERT_TRUE(ran);
    EXPECT_TRUE(ran->output.startsWith("Brillhaven — sign in with Claude CLI…\nran auth login\n")) << ran->output.toStdString();

    opener.succeeds = false;
    EXPECT_TRUE(wait(ClaudeCredentialStore::beginOAuthLogin()).error().sentence.startsWith(u"Could not open Terminal."_s));
    signInToChatGPT();
    EXPECT_EQ(*wait(APIKeyStore::beginOAuthLogin()), u"Already signed in via ChatGPT / Codex"_s);
}

TEST_F(CredentialStores, answerTheMainThreadFromMemoryThatOtherThreadsKeepFresh)
{
    const auto editBehindOurBack = [this](const QByteArray &key) {
        ASSERT_TRUE(Files::replace(inHome(".brillhaven/openai.env"), "OPENAI_API_KEY=" + key));
    };
    EXPECT_FALSE(APIKeyStore::openAIAPIKey());
    editBehindOurBack("sk-1");
    platform.time().advance(std::chrono::seconds(2));
    EXPECT_FALSE(APIKeyStore::openAIAPIKey());
    finishBackgroundWork(QObject());
    EXPECT_EQ(APIKeyStore::openAIAPIKey(), u"sk-1"_s);

    editBehindOurBack("sk-2");
    EXPECT_EQ(wait(BrainConfig::freshOf({.provider = LLMProvider::OpenAI})).bearer, u"sk-2"_s);
}
