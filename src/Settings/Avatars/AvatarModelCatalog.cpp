/*
 * Decides which model an id stands for and lists those on offer. An imported model is known by its
 * prefix and UUID, a built-in one by a short name in lower case. `resolve` tries the imported ids
 * first, then the replaced names, and falls back on the default.
 */
#include "Settings/Avatars/AvatarModelCatalog.h"

#include "Platform/Expression.h"

#include <QHash>

#include <algorithm>

using namespace Qt::StringLiterals;

bool AvatarModelCatalog::isUUID(const QString &text)
{
    // \A and \z leave no room for a trailing line break, which $ would let through; the store
    // builds file names from ids that pass.
    static const Expression uuid(uR"(\A[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\z)");
    return uuid->match(text).hasMatch();
}

bool AvatarModelCatalog::isImported(const QString &id)
{
    return id.startsWith(customPrefix) && isUUID(id.mid(customPrefix.size()));
}

QList<AvatarModelCatalog::Credit> AvatarModelCatalog::credits()
{
    const QString authors = u"The Brillhaven project"_s;
    const QString license = u"Made for Brillhaven, and part of it"_s;
    return {{u"diduri"_s, u"Diduri"_s, authors, license}, {u"rud"_s, u"Rud"_s, authors, license}};
}

QList<AvatarModelCatalog::Entry> AvatarModelCatalog::entries(const QList<Entry> &builtins,
                                                             const QList<CustomAvatar> &customs)
{
    QList<Entry> all = builtins;
    for (const CustomAvatar &avatar : customs)
        all << Entry{customPrefix + avatar.id, avatar.name, true};
    return all;
}

QString AvatarModelCatalog::resolve(const QString &requested, const QList<Entry> &builtins,
                                    const QStringList &customIDs)
{
    if (customIDs.contains(requested) && isImported(requested))
        return requested;

    const QHash<QString, QString> legacyAliases = {
        {u"sora"_s, u"diduri"_s}, {u"chapelle"_s, u"diduri"_s}, {u"hana"_s, u"rud"_s},
        {u"savi"_s, u"rud"_s},    {u"albert"_s, u"rud"_s},
    };
    // "Hana" becomes "hana" and then "rud"; a name without an alias is only put in lower case.
    const QString id = legacyAliases.value(requested.toLower(), requested.toLower());
    const bool isBuiltIn = std::ranges::any_of(builtins, [&id](const Entry &model) { return model.id == id; });
    // The id of an import that has since been removed ends here too, and gives the default.
    return isBuiltIn ? id : QString(defaultModel);
}
