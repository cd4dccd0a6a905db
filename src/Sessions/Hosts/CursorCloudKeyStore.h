#pragma once

#include <QString>

#include <optional>

/// The user's key to Cursor's cloud agents. Nothing is cached. Safe from any thread.
namespace CursorCloudKeyStore {

std::optional<QString> apiKey();
QString displayLabel();
/// Answers with a line for the user, also when it refuses the key.
QString saveAPIKey(const QString &typed);
/// False if the saved key is still there.
bool clearAPIKey();

/// The file may be edited by hand: a key on a line of its own counts too.
std::optional<QString> parseEnvFile(const QString &text);

} // namespace CursorCloudKeyStore
