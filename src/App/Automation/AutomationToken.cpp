#include "App/Automation/AutomationToken.h"

#include "Platform/Log.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"

#include <QFile>
#include <QUuid>

using namespace Qt::StringLiterals;

static std::optional<QString> storedToken(const QString &path)
{
    const QString token = Text::fromUtf8(Files::read(path).value_or(QByteArray())).value_or(QString()).trimmed();
    return Text::count(token) >= 16 ? std::optional(token) : std::nullopt;
}

static QString createTokenFile(const QString &path)
{
    const auto randomDigits = [] { return QUuid::createUuid().toString(QUuid::Id128).toUpper(); };
    const QString token = randomDigits() + randomDigits();
    QFile::remove(path); // or the token would be written to wherever a link leads
    const auto written = Files::replace(path, token.toUtf8(), Files::Readers::OwnerOnly);
    if (written)
        return token;
    log("[Automation] token file failed: "_L1 + written.error().sentence);
    return {};
}

QString AutomationToken::loadOrCreateAuthToken()
{
    if (const QString given = qEnvironmentVariable("BRILLHAVEN_AUTOMATION_TOKEN").trimmed(); !given.isEmpty())
        return given;
    const QString path = BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/automation.token"_L1;
    const auto stored = storedToken(path);
    return stored ? *stored : createTokenFile(path);
}
