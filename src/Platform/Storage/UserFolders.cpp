/*
 * Translates between the English folder names below the home folder and the folders that the
 * system really uses. One table ties each name to a member, and the constructor, the lookups and
 * the list of translations all walk it. The usual paths are built anew from the platform's home
 * folder at each call.
 */
#include "Platform/Storage/UserFolders.h"

#include "Platform/Platform.h"

#include <QDir>

#include <span>

using namespace Qt::StringLiterals;

// The order matters: `named` looks only at the first three.
constexpr std::pair<QLatin1StringView, QString UserFolders::*> english[] = {
    {"Desktop"_L1, &UserFolders::desktop},     {"Documents"_L1, &UserFolders::documents},
    {"Downloads"_L1, &UserFolders::downloads}, {"Pictures"_L1, &UserFolders::pictures},
    {"Music"_L1, &UserFolders::music},         {"Videos"_L1, &UserFolders::videos}};

static QString inHome(QLatin1StringView name)
{
    return Platform::current().folders.home + u'/' + name;
}

/// For a folder that was removed, the system names the home folder.
static bool isElsewhere(const QString &folder, const QString &usual)
{
    return folder != usual && QDir::cleanPath(folder) != Platform::current().folders.home;
}

UserFolders::UserFolders()
{
    for (const auto &[name, folder] : english)
        this->*folder = inHome(name);
}

UserFolders &UserFolders::shared()
{
    return Platform::current().shared<UserFolders>();
}

std::optional<QString> UserFolders::named(QStringView name) const
{
    for (const auto &[known, folder] : std::span(english).first(3)) {
        if (name.compare(known, Qt::CaseInsensitive) == 0)
            return this->*folder;
    }
    return std::nullopt;
}

QString UserFolders::inOwnLanguage(const QString &path) const
{
    for (const auto &[name, folder] : english) {
        const QString usual = inHome(name);
        // The slash keeps "/home/ann/Documents2" from being taken for "Documents".
        const bool isMeant = path == usual || path.startsWith(usual + u'/');
        // With `documents` at "/home/ann/Dokumente", "/home/ann/Documents/a.txt" becomes
        // "/home/ann/Dokumente/a.txt". If the English folder exists too, the path stays.
        if (isMeant && isElsewhere(this->*folder, usual) && !QFileInfo::exists(usual))
            return this->*folder + path.sliced(usual.size());
    }
    return path;
}

QStringList UserFolders::translations() const
{
    QStringList found;
    for (const auto &[name, folder] : english) {
        if (isElsewhere(this->*folder, inHome(name)))
            found << name + " is "_L1 + this->*folder;
    }
    return found;
}
