/*
 * Judges folders by their paths and finds projects on disk. The checks for home, agent and
 * temporary folders work on the path text alone, while the searches look for marker files above a
 * folder or for a known name below the usual parents. Searching for a vanished project goes from
 * the remembered path to its last name, and then from likely places to less likely ones.
 */
#include "Sessions/Projects/ProjectFolders.h"

#include "Platform/Expression.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Settings/CodingAgent.h"

#include <QDir>

using namespace Qt::StringLiterals;

// The standardized folder is compared with `home` as it was passed, so `home` has to be in
// standardized form already.
bool ProjectFolders::isGenericHomeCwd(const QString &cwd, const QString &home)
{
    return Text::isAmong(Paths::standardized(cwd, home), {u"", home, u"/", u"/Users", u"/home"});
}

bool ProjectFolders::isAgentConfigCwd(const QString &cwd, const QString &home)
{
    // The added slash lets a folder itself match like the folders below it:
    // "/home/wren/.config/herdr" becomes "…/.config/herdr/". As the path is lowered, the names
    // searched for have to be lower case.
    const QString path = Paths::standardized(cwd, home).toLower() + u'/';
    return path.endsWith("/vaviru/"_L1)
        || Text::containsAny(path, {u"/.config/herdr/", u"/.local/share/claude/", u"/.config/opencode/"})
        || std::ranges::any_of(CodingAgents::supported, [&path](LiveAgentKind kind) {
               // Cursor's folder holds the work trees of its sessions.
               return kind != LiveAgentKind::Cursor && path.contains(u'/' + CodingAgents::folderName(kind) + u'/');
           });
}

bool ProjectFolders::isAnonymousTemporaryWorkspace(const QString &cwd, const QString &home)
{
    static const Expression anonymous(uR"(^tmp[A-Za-z0-9_]{6,}$)"); // "tmpk2x9_ab"
    // "/tmp", "/private/tmp/work", "/var/folders/x1/y2/T"
    static const Expression temporary(uR"(^/(?:private/)?(?:tmp|var/folders/[^/]+/[^/]+/T)(?:/.*)?$)");
    const QString path = Paths::standardized(cwd, home);
    // The name alone proves little: "tmpfolder" fits the pattern too, so the folder above has to
    // be a temporary one as well.
    if (!Paths::lastComponent(path).contains(anonymous))
        return false;
    const QString parent = Paths::parent(path);
    return Paths::isWithin(parent, Paths::standardized(QDir::tempPath(), home)) || parent.contains(temporary);
}

bool ProjectFolders::isSubagentWorktree(const QString &cwd)
{
    return Text::containsAny(cwd, {u"/.claude/worktrees/agent-", u"/.git/worktrees/agent-"});
}

std::optional<QString> ProjectFolders::nearestProjectRoot(const QString &cwd, const QString &home)
{
    static constexpr std::array markers{"/.git"_L1,       "/Package.swift"_L1, "/package.json"_L1,
                                        "/Cargo.toml"_L1, "/go.mod"_L1,        "/pyproject.toml"_L1};
    QString folder = Paths::standardized(cwd, home);
    // Looks at up to 8 folders, the given one included, and the innermost with a marker wins: a
    // package with its own package.json counts before the repository around it. Home is never
    // tested, so a repository kept there doesn't turn everything below into one project.
    for (int visited = 0; visited < 8 && !Text::isAmong(folder, {u"", home, u"/"}); ++visited) {
        if (std::ranges::any_of(markers, [&](auto marker) { return FileStamp::of(folder + marker).has_value(); }))
            return folder;
        folder = Paths::parent(folder);
    }
    return {};
}

bool ProjectFolders::isNamedIn(QString text, QString name)
{
    // With underscores a hyphenated name is one word: "lantern_web" doesn't contain the word
    // "lantern". Both parameters are copies, so the caller's strings stay as they are.
    return Text::containsWord(text.replace(u'-', u'_'), name.replace(u'-', u'_'));
}

std::optional<QString> ProjectFolders::projectNamed(const QString &name, const QString &home)
{
    // Either of these would name a parent folder itself or the one above it.
    if (Text::isAmong(name, {u".", u".."}))
        return {};
    for (const std::string_view parent : parents) {
        const auto found = StampedFile::at(home + u'/' + QString::fromLatin1(parent) + u'/' + name);
        if (found && found->stamp.isFolder)
            return found->path;
    }
    return {};
}

static std::optional<QString> findProject(const QString &leaf, const QString &home)
{
    if (const auto known = ProjectFolders::projectNamed(leaf, home))
        return known;
    if (const auto found = StampedFile::at(home + u'/' + leaf))
        return found->path;
    for (const auto root : {"/Desktop"_L1, "/Documents"_L1}) {
        for (const StampedFile &entry : StampedFile::list(home + root)) {
            if (!entry.stamp.isFolder || entry.name().startsWith(u'.'))
                continue;
            if (const auto found = StampedFile::at(entry.path + u'/' + leaf))
                return found->path;
        }
    }
    return {};
}

std::optional<QString> ProjectFolders::resolveExistingProjectPath(const QString &path, const QString &leafHint,
                                                                  const QString &home)
{
    const QString remembered = Paths::expandingTilde(path, home).trimmed();
    if (FileStamp::of(remembered))
        return remembered;
    // Names this general would hit an unrelated folder: the "src" of a vanished
    // "/home/wren/old/src" would otherwise lead to "/home/wren/src".
    const QString leaf = (leafHint.isEmpty() ? Paths::lastComponent(remembered) : leafHint).trimmed();
    const bool isNoProject = Text::isAmong(
        leaf,
        {u"", u"/", u"~", u".", u"Desktop", u"Documents", u"Downloads", u"Users", u"home", u"tmp", u"src", u"code"});
    const bool climbs = leaf.split(u'/').contains(".."_L1); // names come from other programs' files
    return isNoProject || climbs ? std::nullopt : findProject(leaf, home);
}

QString ProjectFolders::expandHomeEnv(const QString &value, const QString &home)
{
    const QString folder = value.trimmed();
    // Only "~/" is replaced: "~/x" loses its first character and gets `home` in front, while a
    // bare "~" or "~wren/x" stays as it is.
    return folder.startsWith("~/"_L1) ? home + folder.sliced(1) : folder;
}
