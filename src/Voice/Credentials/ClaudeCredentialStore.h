#pragma once

#include "Voice/Credentials/CredentialOutcome.h"

#include <QCoroTask>
#include <QString>

/// The sign-in of Claude's command-line tool. Anthropic allows its token only in its own programs.
namespace ClaudeCredentialStore {

/// Whether Claude's tool can be used, by its sign-in or with a key. Safe from any thread.
bool hasCredential();

/// Asks the user, then runs the tool's sign-in in a terminal.
[[nodiscard]] QCoro::Task<CredentialOutcome> beginOAuthLogin();

} // namespace ClaudeCredentialStore
