#pragma once

#include "Platform/Facilities/Bundle.h"

#include <QUrl>

#include <optional>

/// What the avatar's page may read: the files of its own folder, and the imported models.
namespace AvatarAssets {

inline constexpr QLatin1StringView scheme("brillhaven-avatar");
inline constexpr QLatin1StringView pageURL("brillhaven-avatar://bundle/index.html");

std::optional<QString> webDirectory(const Bundle &main);

std::optional<QString> userAvatarUUID(const QUrl &address);
/// The file below `root` that the address names. No link may lead out of `root`.
std::optional<QString> resolve(const QUrl &address, const QString &root);
QByteArray mimeType(const QString &path);

} // namespace AvatarAssets
