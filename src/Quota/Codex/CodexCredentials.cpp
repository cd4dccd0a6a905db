#include "Quota/Codex/CodexQuotaFetcher.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileLock.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Quota/JWTPayload.h"
#include "Quota/QuotaDates.h"
#include "Quota/QuotaHTTP.h"
#include "Settings/BrainSettings.h"
#include "Settings/CodingAgent.h"
#include "Settings/ProviderAddresses.h"

#include <QCoroFuture>
#include <QFile>
#include <QPromise>

using namespace CodexQuotaFetcher;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct RefreshesUnderWay
{
    QHash<QString, QFuture<CredentialsResult>> byRefreshToken;
};

QuotaFetchError notLoggedIn(const QString &sentence)
{
    return {QuotaFetchError::NotLoggedIn, sentence};
}

std::optional<QString> either(const QJsonValue &object, QLatin1StringView name, QLatin1StringView otherName)
{
    return Json::as<QString>(object[name].isString() ? object[name] : object[otherName]);
}

std::optional<QString> refreshTokenIn(const QJsonValue &tokens)
{
    return either(tokens, "refresh_token"_L1, "refreshToken"_L1);
}

Credentials updated(Credentials credentials, const QJsonValue &answer, const QDateTime &now)
{
    const auto take = [&answer](QLatin1StringView name, auto &into) {
        if (const QString token = answer[name].toString(); !token.isEmpty())
            into = token;
    };
    take("access_token"_L1, credentials.accessToken);
    take("refresh_token"_L1, credentials.refreshToken);
    take("id_token"_L1, credentials.idToken);
    credentials.lastRefresh = now;
    return credentials;
}

/// May wait for the tool and for the disk.
CredentialsResult rewrite(const QString &authFile, const QString &sentToken, const Credentials &fresh)
{
    static std::mutex authFileWriteLock;
    const std::scoped_lock lock(authFileWriteLock);
    // The tool's own locks, in its order. If it doesn't let go of them, the file is written anyway: the old token is
    // spent.
    FileLock toolLocks[] = {FileLock(Paths::parent(authFile) + "/auth.lock"_L1), FileLock(authFile + ".lock"_L1)};
    for (FileLock &toolLock : toolLocks)
        toolLock.take(3s);

    QJsonObject root = Json::parse(Files::read(authFile).value_or(QByteArray())).toObject();
    if (!root.value("tokens"_L1).isObject())
        return notLoggedIn(u"Codex: auth.json changed during refresh — run `codex login`"_s);
    QJsonObject tokens = root.value("tokens"_L1).toObject();
    if (refreshTokenIn(tokens) != sentToken)
        return notLoggedIn(u"Codex: credentials changed during refresh — retry quota check"_s);

    tokens.insert("access_token"_L1, fresh.accessToken);
    tokens.insert("refresh_token"_L1, Json::from(fresh.refreshToken));
    tokens.insert("id_token"_L1, Json::from(fresh.idToken));
    root.insert("tokens"_L1, tokens);
    root.insert("last_refresh"_L1, fresh.lastRefresh->toUTC().toString(Qt::ISODate));
    const auto written = Files::replace(authFile, Json::text(root, QJsonDocument::Indented), Files::Readers::OwnerOnly);
    if (!written)
        return QuotaFetchError{QuotaFetchError::ParseFailed, written.error().sentence};
    return fresh;
}

QCoro::Task<CredentialsResult> exchangeTokens(Credentials credentials, QString authFile)
{
    const QDateTime now = Platform::current().clock->now();
    const QJsonObject question{{"client_id"_L1, BrillhavenSettings::codexClientID()},
                               {"grant_type"_L1, "refresh_token"_L1},
                               {"refresh_token"_L1, *credentials.refreshToken},
                               {"scope"_L1, "openid profile email"_L1}};
    const auto answer = co_await QuotaHTTP::postJSON(ProviderAddresses::current().refreshURL, question);
    if (!answer)
        co_return answer.error();
    const QJsonValue tokens = Json::parse(answer->body);
    if (answer->status == 429 || answer->status >= 500)
        co_return QuotaFetchError{QuotaFetchError::Http, {}, answer->status};
    if (answer->status != 200 || !tokens.isObject())
        co_return notLoggedIn(u"Codex: token refresh failed (HTTP %1) — run `codex login`"_s.arg(answer->status));

    co_return co_await Background::ResultOf(
        [=] { return rewrite(authFile, *credentials.refreshToken, updated(credentials, tokens, now)); });
}

} // namespace

QString CodexQuotaFetcher::authFileURL(const QProcessEnvironment &env)
{
    return CodingAgents::folder(LiveAgentKind::Codex, Platform::current().folders.home, env) + "/auth.json"_L1;
}

CredentialsResult CodexQuotaFetcher::loadCredentials(const QProcessEnvironment &env)
{
    const QString path = authFileURL(env);
    const auto data = Files::read(path);
    if (!data)
        return QuotaReading::withoutSignIn(u"codex"_s, path, u"Codex: not logged in — run `codex login`"_s);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
    return parseCredentials(*data);
}

CredentialsResult CodexQuotaFetcher::parseCredentials(const QByteArray &data)
{
    const QJsonValue root = Json::parse(data);
    const QJsonValue tokens = root["tokens"_L1];
    if (!tokens.isObject())
        return notLoggedIn(u"Codex: auth.json has no OAuth tokens (API-key mode?)"_s);
    const QString accessToken = either(tokens, "access_token"_L1, "accessToken"_L1).value_or(QString());
    if (accessToken.isEmpty())
        return notLoggedIn(u"Codex: auth.json has no access token"_s);

    const QString lastRefresh = either(root, "last_refresh"_L1, "lastRefresh"_L1).value_or(QString());
    return Credentials{.accessToken = accessToken,
                       .refreshToken = refreshTokenIn(tokens),
                       .idToken = either(tokens, "id_token"_L1, "idToken"_L1),
                       .accountId = either(tokens, "account_id"_L1, "accountId"_L1),
                       .lastRefresh = QuotaDates::parse(lastRefresh)};
}

std::optional<QDateTime> CodexQuotaFetcher::jwtExpiry(const QString &accessToken)
{
    const auto claims = JWTPayload::decode(accessToken);
    return claims ? QuotaDates::fromUnixSeconds(Json::as<double>(claims->value("exp"_L1))) : std::nullopt;
}

bool CodexQuotaFetcher::needsRefresh(const Credentials &credentials, const QDateTime &now)
{
    if (const auto expiry = jwtExpiry(credentials.accessToken))
        return now.addSecs(120) >= *expiry;
    return !credentials.lastRefresh || now - *credentials.lastRefresh > std::chrono::days(8);
}

QCoro::Task<CredentialsResult> CodexQuotaFetcher::refresh(Credentials credentials, QString authFile)
{
    const QString token = credentials.refreshToken.value_or(QString());
    if (token.isEmpty())
        co_return credentials;

    auto &underWay = Platform::current().shared<RefreshesUnderWay>().byRefreshToken;
    underWay.removeIf([](const auto &entry) { return entry.value().isFinished(); });
    if (underWay.contains(token))
        co_return co_await underWay.value(token);

    QPromise<CredentialsResult> promise;
    promise.start();
    underWay.insert(token, promise.future());
    const auto result = co_await exchangeTokens(credentials, authFile);
    promise.addResult(result);
    promise.finish();
    co_return result;
}
