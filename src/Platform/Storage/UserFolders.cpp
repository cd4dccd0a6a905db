#include "Platform/Storage/UserFolders.h"

#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

UserFolders::UserFolders()
{
    const QString &home = Platform::current().folders.home;
    desktop = home + "/Desktop"_L1;
    documents = home + "/Documents"_L1;
    downloads = home + "/Downloads"_L1;
}

UserFolders &UserFolders::shared()
{
    return Platform::current().shared<UserFolders>();
}

std::optional<QString> UserFolders::named(QStringView name) const
{
    const auto is = [name](QLatin1StringView english) { return name.compare(english, Qt::CaseInsensitive) == 0; };
    if (is("desktop"_L1))
        return desktop;
    if (is("documents"_L1))
        return documents;
    return is("downloads"_L1) ? std::optional(downloads) : std::nullopt;
}
