/*
 * Finds or makes the token that the automation API compares requests with. A token from the
 * environment wins and is not written to disk. Otherwise the token file is used, and one that is
 * missing, was open to others or holds fewer than 16 characters is replaced.
 */
#include "App/Automation/AutomationToken.h"

#include "Platform/Log.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/PrivateFile.h"
#include "Platform/Text.h"

#include <QFile>
#include <QUuid>

using namespace Qt::StringLiterals;

/// None if other users could read the file.
static std::optional<QString> storedToken(const QString &path)
{
    if (PrivateFile::closeToOthers(path))
        return std::nullopt;
    // A failed read and bytes that are not UTF-8 both become an empty text, which the length check
    // refuses.
    const QString token = Text::fromUtf8(Files::read(path).value_or(QByteArray())).value_or(QString()).trimmed();
    return Text::count(token) >= 16 ? std::optional(token) : std::nullopt;
}

static QString createTokenFile(const QString &path)
{
    const auto randomDigits = [] { return QUuid::createUuid().toString(QUuid::Id128).toUpper(); };
    // Two UUIDs of 32 hex digits each make 64 characters.
    const QString token = randomDigits() + randomDigits();
    QFile::remove(path); // or the token would be written to wherever a link leads
    const auto written = Files::replace(path, token.toUtf8(), Files::Readers::OwnerOnly);
    if (written)
        return token;
    log("[Automation] token file failed: "_L1 + written.error().sentence);
    // While the token is empty, isAuthorized refuses everybody.
    return {};
}

static QString givenToken()
{
    return qEnvironmentVariable("BRILLHAVEN_AUTOMATION_TOKEN").trimmed();
}

static QString tokenPath()
{
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/automation.token"_L1;
}

QString AutomationToken::loadOrCreateAuthToken()
{
    if (const QString given = givenToken(); !given.isEmpty())
        return given;
    const auto stored = storedToken(tokenPath());
    return stored ? *stored : createTokenFile(tokenPath());
}

QString AutomationToken::renew()
{
    // A token from the environment can't be replaced from here, so it stays in use.
    const QString given = givenToken();
    return given.isEmpty() ? createTokenFile(tokenPath()) : given;
}
