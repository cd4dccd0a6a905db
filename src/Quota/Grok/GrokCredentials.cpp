#include "Quota/Grok/GrokQuotaFetcher.h"

#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Quota/QuotaDates.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

/// The file has one entry for each issuer that the user signed in with.
static QJsonObject chosenEntry(const QJsonObject &entries)
{
    QJsonObject fallback;
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        const QJsonObject session = entry->toObject();
        if (session["key"_L1].toString().isEmpty())
            continue;
        if (entry.key().startsWith("https://auth.x.ai::"_L1))
            return session;
        if (entry.key().contains("/sign-in"_L1))
            fallback = session;
    }
    return fallback;
}

QString GrokQuotaFetcher::grokHomeURL(const QProcessEnvironment &env)
{
    return CodingAgents::folder(LiveAgentKind::Grok, Platform::current().folders.home, env);
}

GrokQuotaFetcher::CredentialsResult GrokQuotaFetcher::loadCredentials(const QProcessEnvironment &env)
{
    const QString path = grokHomeURL(env) + "/auth.json"_L1;
    const auto data = Files::read(path);
    if (!data)
        return QuotaReading::withoutSignIn(u"grok"_s, path, u"Grok: not logged in — run `grok login`"_s);
    return parseCredentials(*data);
}

GrokQuotaFetcher::CredentialsResult GrokQuotaFetcher::parseCredentials(const QByteArray &data)
{
    const QJsonValue root = Json::parse(data);
    if (!root.isObject())
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Grok: auth.json is not valid JSON"_s};

    const QJsonObject entry = chosenEntry(root.toObject());
    if (entry.isEmpty())
        return QuotaFetchError{QuotaFetchError::NotLoggedIn,
                               u"Grok: auth.json has no usable token — run `grok login`"_s};
    return Credentials{.accessToken = entry["key"_L1].toString(),
                       .email = Json::as<QString>(entry["email"_L1]),
                       .userID = Json::as<QString>(entry["user_id"_L1]),
                       .authMode = Json::as<QString>(entry["auth_mode"_L1]),
                       .expiresAt = QuotaDates::parse(entry["expires_at"_L1].toString()),
                       .isTeamPrincipal = entry["principal_type"_L1].toString().toLower() == "team"_L1};
}
