#pragma once

#include "Voice/Credentials/CredentialOutcome.h"

#include <QCoroTask>
#include <QString>

#include <optional>

/// The user's Claude credentials. What answers at once is safe from any thread.
namespace ClaudeCredentialStore {

struct Credential
{
    enum Kind { SignIn, APIKey };
    Kind kind;
    QString key; ///< empty for a sign-in: Anthropic allows its token only in its own programs
};

/// The API key if the user has chosen to use one, else the sign-in of the command-line tool.
std::optional<Credential> credential();
QString statusLabel();

/// Also chooses the key over the sign-in.
CredentialOutcome saveAPIKey(const QString &typed);

/// Asks the user, then runs the tool's sign-in in a terminal.
[[nodiscard]] QCoro::Task<CredentialOutcome> beginOAuthLogin();

} // namespace ClaudeCredentialStore
