#pragma once

#include "Platform/Json.h"
#include "Platform/Storage/Files.h"
#include "Voice/Credentials/CredentialFiles.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QFile>

/// A user without any credentials, whatever the environment of the test holds.
struct TestCredentials : testing::Test
{
    TestPlatform platform;
    const TestVariable cleared[9] = {
        TestVariable("OPENAI_API_KEY"), TestVariable("ANTHROPIC_API_KEY"), TestVariable("CLAUDE_CODE_OAUTH_TOKEN"),
        TestVariable("CLAUDE_CONFIG_DIR"), TestVariable("CODEX_HOME"), TestVariable("GROK_HOME"),
        TestVariable("QUENNET_API_KEY"), TestVariable("NVIDIA_API_KEY"), TestVariable("NGC_API_KEY")};

    QString inHome(const char *name) const { return platform.folders.home + u'/' + QLatin1String(name); }
    void write(const char *name, const QByteArray &content) const
    {
        ASSERT_TRUE(Files::replace(inHome(name), content));
        CredentialFiles::forgetAll();
    }
    QByteArray read(const char *name) const { return Files::read(inHome(name)).value_or("(no file)"); }
    bool isPrivate(const char *name) const { return (QFile::permissions(inHome(name)).toInt() & 0x77) == 0; }

    QByteArray tokenExpiringIn(qint64 seconds) const
    {
        const QByteArray claims = "{\"exp\":" + QByteArray::number(platform.clock->now().toSecsSinceEpoch() + seconds) + '}';
        return "head." + claims.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals) + ".sign";
    }

    /// Returns the access token.
    QByteArray signInToChatGPT(qint64 validSeconds = 3600) const
    {
        const QByteArray token = tokenExpiringIn(validSeconds);
        write(".codex/auth.json", R"({"auth_mode":"chatgpt","tokens":{"access_token":")" + token
                                      + R"(","refresh_token":"refresh-1","id_token":"id-1","account_id":"account-1"}})");
        return token;
    }
};
