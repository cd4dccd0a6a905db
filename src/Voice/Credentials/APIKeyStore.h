#pragma once

#include "Voice/Credentials/CredentialOutcome.h"

#include <QCoroTask>
#include <QString>

#include <optional>
#include <stop_token>

/// The user's OpenAI credentials: a Platform key, and the ChatGPT sign-in of the Codex command-line tool.
/// The plain functions are safe from any thread, and wait for no disk on the main one. The tasks belong to the main
/// thread.
namespace APIKeyStore {

struct AuthStatus
{
    enum Kind { None, EnvironmentKey, SavedKey, SignIn };
    Kind kind;
    QString label;
};

enum class Refresh { WhenDue, Forced };

AuthStatus authStatus();

std::optional<QString> openAIAPIKey();
CredentialOutcome saveAPIKey(const QString &typed);
/// False if the saved key is still there.
bool clearAPIKey();

/// The stored token, which may have expired: enough to tell whether the user is signed in.
std::optional<QString> oauthAccessToken();
/// The token to send. The stored one if a refresh fails or takes over 12 seconds; none after `stop`.
[[nodiscard]] QCoro::Task<std::optional<QString>> oauthAccessToken(Refresh refresh, std::stop_token stop = {});
std::optional<QString> oauthAccountId();

bool shouldUseCodexSubscriptionTransport(const QString &model);

/// Asks the user, then runs the tool's sign-in in a terminal.
[[nodiscard]] QCoro::Task<CredentialOutcome> beginOAuthLogin();
/// Tries the credential in force with one request that costs nothing.
[[nodiscard]] QCoro::Task<CredentialOutcome> testConnection(std::stop_token stop = {});

} // namespace APIKeyStore
