#pragma once

#include "Voice/Credentials/CredentialOutcome.h"

#include <QString>

#include <optional>

/// The key of the service that ranks the sessions to continue.
namespace QuennetKeyStore {

std::optional<QString> apiKey();
QString displayLabel();
CredentialOutcome saveAPIKey(const QString &typed);
/// False if the saved key is still there.
bool clearAPIKey();

} // namespace QuennetKeyStore
