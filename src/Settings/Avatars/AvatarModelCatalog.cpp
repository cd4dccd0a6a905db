#include "Settings/Avatars/AvatarModelCatalog.h"

#include "Platform/Expression.h"

#include <QHash>

#include <algorithm>

using namespace Qt::StringLiterals;

bool AvatarModelCatalog::isUUID(const QString &text)
{
    static const Expression uuid(uR"(\A[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\z)");
    return uuid->match(text).hasMatch();
}

QString AvatarModelCatalog::resolve(const QString &requested, const QList<Entry> &builtins,
                                    const QStringList &customIDs)
{
    if (customIDs.contains(requested) && requested.startsWith(customPrefix)
        && isUUID(requested.mid(customPrefix.size())))
        return requested;

    const QHash<QString, QString> legacyAliases = {
        {u"sora"_s, u"diduri"_s}, {u"chapelle"_s, u"diduri"_s}, {u"hana"_s, u"rud"_s},
        {u"savi"_s, u"rud"_s},    {u"albert"_s, u"rud"_s},
    };
    const QString id = legacyAliases.value(requested.toLower(), requested.toLower());
    const bool isBuiltIn = std::ranges::any_of(builtins, [&id](const Entry &model) { return model.id == id; });
    return isBuiltIn ? id : u"diduri"_s;
}
