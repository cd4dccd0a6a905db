#include "Agent/Tools/NamedPath.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Stores/SessionIslandStore.h"

#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

/// How far a path leads from one place.
struct Way
{
    QString end;
    qsizetype found = 0; ///< names of the path that exist there
    bool isExact = true; ///< they are written so

    std::pair<qsizetype, bool> rank() const { return {found, isExact}; }
};

} // namespace

static bool isFolder(const QString &path)
{
    return FileStamp::of(path).value_or(FileStamp()).isFolder;
}

/// "Map server", "MapServer" and "map-server" are one name; "C++" and "C" are two.
static QString plain(const QString &name)
{
    static const Expression separators(uR"([\s_-])");
    return name.toLower().remove(separators);
}

/// A folder may be written otherwise. A file has its very name, or a new one could replace another.
static std::optional<QString> entryOf(const QString &folder, const QString &name)
{
    if (FileStamp::of(folder + u'/' + name))
        return name;
    for (const QString &path : StampedFile::pathsIn(folder)) {
        const QString entry = Paths::lastComponent(path);
        if (plain(entry) == plain(name) && isFolder(path))
            return entry;
    }
    return {};
}

static Way follow(Way way, const QStringList &names)
{
    while (way.found < names.size()) {
        const auto entry = entryOf(way.end, names[way.found]);
        const bool isLast = way.found == names.size() - 1;
        if (!entry || !(isLast || isFolder(way.end + u'/' + *entry))) // a project may hold a program of its name
            break;
        way.end += u'/' + *entry;
        way.isExact = way.isExact && *entry == names[way.found];
        ++way.found;
    }
    return way;
}

/// From a folder that has the first of these names itself.
static Way followIn(const QString &folder, const QStringList &names)
{
    return follow({folder, 1, Paths::lastComponent(folder) == names[0]}, names);
}

static std::optional<QString> longest(const QList<Way> &ways, const QStringList &names)
{
    const Way best = *std::ranges::max_element(ways, {}, &Way::rank); // the first of equal ones
    return best.found == 0 ? std::nullopt
                           : std::optional((QStringList(best.end) + names.sliced(best.found)).join(u'/'));
}

/// In the folder, or in a path that begins with the folder's own name.
static QList<Way> waysIn(const QString &folder, const QStringList &names)
{
    QList<Way> ways{follow({folder}, names)};
    if (ways.constFirst().found == 0 && plain(Paths::lastComponent(folder)) == plain(names[0]))
        ways << followIn(folder, names);
    return ways;
}

/// The project at work may get a folder "notes" too, so a plain one beside it is none.
static bool isProject(const QString &folder)
{
    return ProjectFolders::nearestProjectRoot(folder, Platform::current().folders.home) == folder;
}

static QList<Way> waysElsewhere(const QStringList &names, bool isInProject)
{
    const QString &home = Platform::current().folders.home;
    const UserFolders &own = UserFolders::shared();
    const QString first = home + u'/' + entryOf(home, names[0]).value_or(names[0]);
    const bool isUsual = AgentWorkspacePolicy::isWeakWorkspace(first, home); // "Documents", which needn't be there yet
    const Way inHome = isUsual ? followIn(own.inOwnLanguage(first), names) : follow({home}, names);
    QList<Way> ways;
    if (!isInProject || isUsual || plain(names[0]) == "projects"_L1)
        ways << inHome;
    const bool isBare = names.size() == 1;
    for (const std::string_view name : ProjectFolders::parents) {
        const QString folder = own.inOwnLanguage(home + u'/' + QString::fromLatin1(name));
        const auto entry = entryOf(folder, names[0]);
        if (entry && (!isInProject || isBare || isProject(folder + u'/' + *entry)))
            ways << follow({folder}, names);
    }
    if (isBare) // a bare name is that of a file here, or of a folder anywhere
        ways.removeIf([](const Way &way) { return !isFolder(way.end); });
    return ways;
}

/// In one form, and in the user's home folder if a brain has made one up, as in "/Users/me/Desktop".
static QString tidied(const QString &path)
{
    static const Expression anyHome(uR"(\A/(?:home|Users)/[^/]+)");
    const QString &home = Platform::current().folders.home;
    const QString text = path.trimmed() == "$HOME"_L1 ? home : path.trimmed();
    const QString whole =
        Paths::standardized(HostWorkspaceTools::expand(text.startsWith("file://"_L1) ? text.sliced(7) : text), home);
    const auto other = anyHome->match(whole);
    return other.hasMatch() && !FileStamp::of(other.captured()) ? home + whole.sliced(other.capturedEnd()) : whole;
}

/// None if the path begins elsewhere than in a folder that is to be found.
static QStringList namesOf(const QString &path)
{
    QStringList names = path.split(u'/', Qt::SkipEmptyParts);
    names.removeAll(u"."_s);
    return path.startsWith(u'/') || names.contains(".."_L1) ? QStringList() : names;
}

static std::optional<QString> known(const QStringList &names, const QString &folder)
{
    const QString &home = Platform::current().folders.home;
    const UserFolders &own = UserFolders::shared();
    const bool isInProject = !AgentWorkspacePolicy::isWeakWorkspace(folder, home)
        && !Text::isAmong(folder, {own.desktop, own.documents, own.downloads});
    const QList<Way> here = waysIn(folder, names);
    if (names[0].startsWith(u'.') || (isInProject && FileStamp::of(folder + u'/' + names[0])))
        return longest(here, names);
    QList<Way> ways;
    if (const auto project = AgentWorkspacePolicy::projectOfAgent(
            names[0], SessionIslandStore::shared().cachedLookupScan(Force::No), home))
        ways << followIn(*project, names);
    return longest(ways + here + waysElsewhere(names, isInProject), names);
}

QString NamedPath::find(const QString &path, const QString &folder, const QString &newIn)
{
    const QString whole = tidied(path);
    const QStringList names = namesOf(whole);
    const auto found = names.isEmpty() ? std::nullopt : known(names, folder);
    return found.value_or(HostWorkspaceTools::resolve(whole, newIn.isEmpty() ? folder : newIn));
}

std::optional<QString> NamedPath::elsewhere(const QString &path, const QString &folder)
{
    const QString other = find(path, UserFolders::shared().desktop);
    return FileStamp::of(other) && !FileStamp::of(find(path, folder)) ? std::optional(other) : std::nullopt;
}

QString NamedPath::within(const QString &folder, const QString &path)
{
    const QString whole = tidied(path);
    const QStringList names = namesOf(whole);
    return names.isEmpty()
        ? HostWorkspaceTools::resolve(whole, folder)
        : longest(waysIn(folder, names), names).value_or(HostWorkspaceTools::resolve(names.join(u'/'), folder));
}
