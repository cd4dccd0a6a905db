#pragma once

#include "Voice/Credentials/CredentialOutcome.h"

#include <QUrl>

#include <optional>

/// The user's key to Cursor's cloud agents. Nothing is cached. Safe from any thread.
namespace CursorCloudKeyStore {

/// Where the user makes such a key.
QUrl dashboardURL();

std::optional<QString> apiKey();
QString displayLabel();
CredentialOutcome saveAPIKey(const QString &typed);
/// False if the saved key is still there.
bool clearAPIKey();

/// The file may be edited by hand: a key on a line of its own counts too.
std::optional<QString> parseEnvFile(const QString &text);

} // namespace CursorCloudKeyStore
