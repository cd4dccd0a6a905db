#pragma once

#include <QString>

#include <optional>

/// Sessions that a host application runs.
namespace SessionHostAppPolicy {

/// The "Kestrel" of "You are Kestrel, the reviewer".
std::optional<QString> teammateNameFromPrompt(const QString &prompt);

} // namespace SessionHostAppPolicy
