#pragma once

#include "Settings/Avatars/CustomAvatar.h"

#include <QStringList>

/// The 3D models that the avatar can be drawn from.
namespace AvatarModelCatalog {

/// An imported model's id is this and its UUID.
inline constexpr QLatin1StringView customPrefix("user-");
inline constexpr QLatin1StringView defaultModel("diduri");

struct Entry
{
    QString id;
    QString label;
    bool isCustom = false;

    bool operator==(const Entry &) const = default;
};

/// Who made a built-in model.
struct Credit
{
    QString id;
    QString modelName;
    QString authors;
    QString licenseSummary;
};

QList<Credit> credits();
/// The built-in models, then the imported ones.
QList<Entry> entries(const QList<Entry> &builtins, const QList<CustomAvatar> &customs);

/// Whether it is a UUID in lower case.
bool isUUID(const QString &text);
/// Whether it has the form of an imported model's id.
bool isImported(const QString &id);

/// The requested model if it exists, the one that replaced it, or the default.
QString resolve(const QString &requested, const QList<Entry> &builtins, const QStringList &customIDs);

} // namespace AvatarModelCatalog
