#pragma once

#include "Quota/QuotaReading.h"

#include <QCoroTask>
#include <QDateTime>
#include <QProcessEnvironment>

#include <optional>
#include <stop_token>

/// The usage of a ChatGPT subscription, and the sign-in of the Codex tool, which the meter and the brain share with it.
namespace CodexQuotaFetcher {

[[nodiscard]] QCoro::Task<ProviderQuota> fetch(QProcessEnvironment env, std::stop_token stop);
QuotaReading::Outcome quota(const QByteArray &usageResponse);

struct Credentials
{
    QString accessToken;
    std::optional<QString> refreshToken;
    std::optional<QString> idToken;
    std::optional<QString> accountId;
    std::optional<QDateTime> lastRefresh;
};

using CredentialsResult = Result<Credentials, QuotaFetchError>;

QString authFileURL(const QProcessEnvironment &env);
/// Also takes away everybody else's right to read the file.
CredentialsResult loadCredentials(const QProcessEnvironment &env);
CredentialsResult parseCredentials(const QByteArray &data);

std::optional<QDateTime> jwtExpiry(const QString &accessToken);
bool needsRefresh(const Credentials &credentials, const QDateTime &now);

/// Gets new tokens and writes them into the tool's file. A refresh token works once, so callers share a refresh that is
/// under way, and none can be cancelled: the user would be signed out. Main thread only.
[[nodiscard]] QCoro::Task<CredentialsResult> refresh(Credentials credentials, QString authFile);

} // namespace CodexQuotaFetcher
