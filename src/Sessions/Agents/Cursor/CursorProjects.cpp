/*
 * Translates between the path of a workspace and the name of its entry below `.cursor/projects`.
 * Going there is plain encoding, but the way back is ambiguous, because a dash may stand for a
 * separator or for a sign within a name. Decoding therefore first searches the disk for a folder
 * whose path encodes to the name, and only then guesses from usual folder layouts. `workspaceOf`
 * puts a cache in front of this, and the transcript lookup goes from a workspace to its newest
 * file.
 */
#include "Sessions/Agents/Cursor/CursorProjects.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr QLatin1StringView homeSubfolders[] = {"Desktop"_L1,  "Documents"_L1, "Downloads"_L1, "Developer"_L1,
                                                       "Projects"_L1, "PROJECTS"_L1,  "code"_L1,      "src"_L1,
                                                       "work"_L1,     "repos"_L1,     "dev"_L1};

static QString withoutLeadingDash(const QString &name)
{
    return name.startsWith(u'-') ? name.sliced(1) : name;
}

static bool exists(const QString &path)
{
    return FileStamp::of(path).has_value();
}

/// The folder below `start` whose path from there encodes to `encoded`. A "-" may stand for any sign.
static std::optional<QString> searchBelow(const QString &start, const QString &encoded)
{
    constexpr qsizetype mostListings = 64; // links may lead in circles
    QList<std::pair<QString, QString>> leads{{start, encoded}};
    for (qsizetype next = 0; next < std::min(leads.size(), mostListings); ++next) {
        // Copied rather than referenced, since appending to `leads` below may move its elements.
        const auto [folder, rest] = leads[next];
        if (exists(folder + u'/' + rest))
            return folder + u'/' + rest;
        const auto list = [place = folder + u'/'] {
            return QDir(place).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Unsorted);
        };
        for (const QString &child : RemoteFolders::look(folder, list).value_or(QStringList())) {
            const QString part = Transcripts::strictlyEncoded(child);
            if (rest == part)
                return folder + u'/' + child;
            // With `my-app-web` left, a child encoded as `my` is queued with `app-web` and one
            // encoded as `my-app` with `web`, so both readings are followed.
            if (rest.startsWith(part + u'-'))
                leads.emplace_back(folder + u'/' + child, rest.sliced(part.size() + 1));
        }
    }
    return std::nullopt;
}

// Tries the usual subfolders first: `Projects-my-app` is looked up as `my-app` in `Projects`.
// Otherwise `a-b-c` is tried as `a/b/c`, then as `b-c` in `a`; a name without a dash is taken as a
// leaf in the home folder itself.
static std::optional<QString> guessBelowHome(const QString &rest, const QString &home)
{
    for (const QLatin1StringView subfolder : homeSubfolders) {
        const QString parent = home + u'/' + subfolder;
        if (rest == subfolder)
            return exists(parent) ? std::optional(parent) : std::nullopt;
        if (!rest.startsWith(QString(subfolder) + u'-'))
            continue;
        const QString leaf = rest.sliced(subfolder.size() + 1);
        if (auto found = ProjectFolders::resolveExistingProjectPath(parent + u'/' + leaf, leaf, home))
            return found;
    }
    if (const QString nested = home + u'/' + QString(rest).replace(u'-', u'/'); exists(nested))
        return nested;
    const qsizetype dash = rest.indexOf(u'-');
    const QString parent = dash < 0 ? home : home + u'/' + rest.first(dash);
    const QString leaf = rest.sliced(dash + 1);
    return ProjectFolders::resolveExistingProjectPath(parent + u'/' + leaf, leaf, home);
}

static std::optional<QString> guess(const QString &name, const QString &home)
{
    const QString homePrefix = CursorProjects::entryName(home);
    if (!name.startsWith(homePrefix)) {
        const QString candidate = u'/' + QString(name).replace(u'-', u'/');
        return ProjectFolders::resolveExistingProjectPath(candidate, Paths::lastComponent(candidate), home);
    }
    const QString rest = withoutLeadingDash(name.sliced(homePrefix.size()));
    return rest.isEmpty() ? home : guessBelowHome(rest, home);
}

QString CursorProjects::root(const QString &home)
{
    return home + "/.cursor/projects"_L1;
}

QString CursorProjects::entryName(const QString &workspace)
{
    return withoutLeadingDash(Transcripts::claudeProjectDirEncoded(workspace));
}

QString CursorProjects::transcriptsFolder(const QString &workspace, const QString &home)
{
    QString entry = root(home) + u'/' + entryName(workspace);
    // The strict encoding steps in when no entry has the first name. Its own entry is not checked,
    // so callers may get a folder that does not exist.
    if (!exists(entry))
        entry = root(home) + u'/' + withoutLeadingDash(Transcripts::strictlyEncoded(workspace));
    return entry + "/agent-transcripts"_L1;
}

std::optional<QString> CursorProjects::decodeCursorProjectPath(const QString &name, const QString &home)
{
    // The dash at the end keeps a sibling such as `/home/me2` from passing for something in
    // `/home/me`.
    const QString homePrefix = withoutLeadingDash(Transcripts::strictlyEncoded(home)) + u'-';
    // Starting from an empty string makes the first candidate `/` plus the name, which is a search
    // from the root.
    const auto found =
        name.startsWith(homePrefix) ? searchBelow(home, name.sliced(homePrefix.size())) : searchBelow(QString(), name);
    return found ? found : guess(name, home);
}

std::optional<QString> CursorProjects::workspaceOf(const ScanContext &scan, const QString &name)
{
    const auto known = scan.caches.cursorWorkspaces.find(name);
    // A remembered path counts as long as it exists, and a failed search for one minute, so a
    // folder that appears later is still found without searching the disk on each scan.
    if (known && (known->path ? exists(*known->path) : scan.age(known->searchedAt) < 1min))
        return known->path;
    const auto path = decodeCursorProjectPath(name, scan.home);
    scan.caches.cursorWorkspaces.store(name, {.path = path, .searchedAt = scan.now});
    return path;
}

std::optional<StampedFile> CursorProjects::findMostRecentCursorTranscript(const ScanContext &scan,
                                                                          const QString &workspace,
                                                                          const std::optional<QDateTime> &after)
{
    std::optional<StampedFile> newest;
    for (const StampedFile &session : scan.list(transcriptsFolder(workspace, scan.home))) {
        if (session.name() == "subagents"_L1)
            continue;
        const auto found = Transcripts::findMostRecentJSONLFile(scan, session, after);
        // Strictly newer, so of two files with the same time the first one listed stays.
        if (found && (!newest || found->stamp.modifiedNanoseconds > newest->stamp.modifiedNanoseconds))
            newest = found;
    }
    return newest;
}
