#pragma once

#include "Quota/QuotaReading.h"

#include <QCoroTask>
#include <QDateTime>
#include <QJsonValue>
#include <QProcessEnvironment>

#include <optional>
#include <stop_token>

/// The usage of a Grok subscription, asked for with the sign-in of its command-line tool.
namespace GrokQuotaFetcher {

/// Asks the tool, then the two billing addresses of its proxy, then the web site, until one has a figure.
[[nodiscard]] QCoro::Task<ProviderQuota> fetch(QProcessEnvironment env, std::stop_token stop);

/// The sign-in is only read. Its refresh token works once, so renewing it is left to the tool.
struct Credentials
{
    QString accessToken;
    std::optional<QString> email;
    std::optional<QString> userID;
    std::optional<QString> authMode;
    std::optional<QDateTime> expiresAt;
    bool isTeamPrincipal = false;
};

using CredentialsResult = Result<Credentials, QuotaFetchError>;

QString grokHomeURL(const QProcessEnvironment &env);
/// An expired token is returned like any other.
CredentialsResult loadCredentials(const QProcessEnvironment &env);
CredentialsResult parseCredentials(const QByteArray &data);
std::optional<QString> identityLine(const Credentials &credentials);

struct ParsedCredits
{
    ProviderQuota quota;
    std::optional<QString> periodLabel;
    std::optional<QDateTime> resetsAt;
};

Result<ParsedCredits, QuotaFetchError> parseCredits(const QJsonValue &document, const Credentials &credentials);

} // namespace GrokQuotaFetcher
