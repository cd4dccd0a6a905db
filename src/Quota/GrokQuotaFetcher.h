#pragma once

#include "Platform/Result.h"
#include "Quota/QuotaFetchError.h"

#include <QDateTime>
#include <QProcessEnvironment>

#include <optional>

/// The sign-in of the Grok command-line tool. It is only read: its refresh token works once, so the tool renews it.
namespace GrokQuotaFetcher {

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

} // namespace GrokQuotaFetcher
