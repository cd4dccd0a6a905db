#pragma once

#include <QStringList>

/// The 3D models that the avatar can be drawn from.
namespace AvatarModelCatalog {

/// An imported model's id is this and its UUID.
inline constexpr QLatin1StringView customPrefix("user-");

struct Entry
{
    QString id;
    QString label;
};

/// In lower case only.
bool isUUID(const QString &text);

/// The requested model if it exists, the one that replaced it, or the default.
QString resolve(const QString &requested, const QList<Entry> &builtins, const QStringList &customIDs);

} // namespace AvatarModelCatalog
