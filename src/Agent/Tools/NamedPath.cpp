#include "Agent/Tools/NamedPath.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Safety/HostWorkspacePaths.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionQuery.h"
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

static QString wordsOf(const QString &name)
{
    return SessionQuery::wordsOf(name).join(QString());
}

static bool isFolder(const QString &path)
{
    return FileStamp::of(path).value_or(FileStamp()).isFolder;
}

/// The entry of that name, also in another letter case. "Map server" is the folder "map-server".
static std::optional<QString> entryOf(const QString &folder, const QString &name)
{
    if (FileStamp::of(folder + u'/' + name))
        return name;
    const QString words = name.startsWith(u'.') ? QString() : wordsOf(name);
    for (const QString &path : StampedFile::pathsIn(folder)) {
        const QString entry = Paths::lastComponent(path);
        const bool isMeant = !words.isEmpty() && !entry.startsWith(u'.') && wordsOf(entry) == words;
        if (entry.compare(name, Qt::CaseInsensitive) == 0 || (isMeant && isFolder(path)))
            return entry;
    }
    return {};
}

static Way follow(Way way, const QStringList &names)
{
    while (way.found < names.size()) {
        const auto entry = entryOf(way.end, names[way.found]);
        if (!entry)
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
    if (wordsOf(Paths::lastComponent(folder)) == wordsOf(names[0]))
        ways << followIn(folder, names);
    return ways;
}

static QList<Way> waysElsewhere(const QStringList &names, bool isInProject)
{
    const QString &home = Platform::current().folders.home;
    const UserFolders &own = UserFolders::shared();
    QList<Way> ways;
    const QString usual = home + u'/' + names[0];
    if (AgentWorkspacePolicy::isWeakWorkspace(usual, home)) // "Documents", which needn't be there yet
        ways << followIn(own.inOwnLanguage(usual), names);
    const Way inHome = follow({home}, names);
    // A new "src/a.c" or "scripts/a" belongs to the project at work, and "Projects/new/a" does not.
    const bool isLikeOfProject =
        inHome.found == 1 && names.size() > 1 && Paths::lastComponent(inHome.end).at(0).isLower();
    if (!isInProject || !isLikeOfProject)
        ways << inHome;
    for (const std::string_view parent : ProjectFolders::parents)
        ways << follow({own.inOwnLanguage(home + u'/' + QString::fromLatin1(parent))}, names);
    return ways;
}

/// In one form, and in the user's home folder if a brain has made one up, as in "/Users/me/Desktop".
static QString tidied(const QString &path)
{
    static const Expression anyHome(uR"(\A/(?:home|Users)/[^/]+)");
    const QString &home = Platform::current().folders.home;
    const QString text = path.trimmed();
    const QString whole =
        Paths::standardized(HostWorkspaceTools::expand(text.startsWith("file://"_L1) ? text.sliced(7) : text), home);
    const auto other = anyHome->match(whole);
    return other.hasMatch() && !FileStamp::of(other.captured()) ? home + whole.sliced(other.capturedEnd()) : whole;
}

/// None if they are not told from a folder on.
static QStringList namesOf(const QString &path)
{
    QStringList names = path.split(u'/', Qt::SkipEmptyParts);
    names.removeAll(u"."_s);
    return names.contains(".."_L1) ? QStringList() : names;
}

/// None if no part of the path exists anywhere.
static std::optional<QString> known(const QString &whole, const QString &folder)
{
    const QString &home = Platform::current().folders.home;
    const bool isInHome = whole.startsWith(home + u'/');
    if (whole.startsWith(u'/') && (!isInHome || FileStamp::of(whole)))
        return whole;
    const QStringList names = namesOf(whole.sliced(isInHome ? home.size() : 0));
    if (names.isEmpty())
        return {};

    const bool isInProject = isInHome || !AgentWorkspacePolicy::isWeakWorkspace(folder, home);
    const QList<Way> here = isInHome ? QList{follow({home}, names)} : waysIn(folder, names);
    if (names[0].startsWith(u'.'))
        return longest(here, names);
    QList<Way> ofAgent, others = waysElsewhere(names, isInProject);
    if (const auto project = AgentWorkspacePolicy::projectOfAgent(
            names[0], SessionIslandStore::shared().cachedLookupScan(Force::No), home))
        ofAgent << followIn(*project, names);
    if (names.size() == 1) // a bare name is that of a file here, or of a folder anywhere
        others.removeIf([](const Way &way) { return !isFolder(way.end); });
    return longest((isInProject ? here + ofAgent : ofAgent + here) + others, names);
}

QString NamedPath::find(const QString &path, const QString &folder, const QString &newIn)
{
    const QString whole = tidied(path);
    return known(whole, folder).value_or(HostWorkspaceTools::resolve(whole, newIn.isEmpty() ? folder : newIn));
}

QString NamedPath::within(const QString &folder, const QString &path)
{
    const QString whole = tidied(path);
    const QStringList names = namesOf(whole);
    if (whole.startsWith(u'/') || names.isEmpty())
        return find(path, folder);
    return longest(waysIn(folder, names), names).value_or(folder + u'/' + names.join(u'/'));
}
