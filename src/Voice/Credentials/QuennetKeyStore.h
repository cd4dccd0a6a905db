#pragma once

#include <QString>

#include <optional>

/// The key of the service that ranks the sessions to continue.
namespace QuennetKeyStore {

std::optional<QString> apiKey();
QString displayLabel();
/// Answers with a line for the user, also when it refuses the key.
QString saveAPIKey(const QString &typed);
/// False if the saved key is still there.
bool clearAPIKey();

} // namespace QuennetKeyStore
