/*
 * Finds the directory a request is about, from four kinds of evidence: the paths written in a
 * text, a quoted path at its end, the folders of known session cards, and a folder name looked up
 * in the user's usual places. Each search returns its first match in a fixed order, or nothing.
 * Names are compared through joinedWords on both sides, and existence is asked through
 * RemoteFolders::look, where a missing answer counts as no folder.
 */
#include "Sessions/AgentWorkspacePolicy.h"

#include "Language/Spelling.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Platform/Storage/UserFolders.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionQuery.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

bool directoryExists(const QString &path)
{
    return RemoteFolders::look(path, [path] { return QFileInfo(path).isDir(); }).value_or(false);
}

/// Without hidden folders.
QStringList listDirectoryNames(const QString &path)
{
    const auto list = [path] { return QDir(path).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name); };
    return RemoteFolders::look(path, list).value_or(QStringList());
}

/// "Lantern web" and "lantern-web" are one name.
QString joinedWords(const QString &name)
{
    return SessionQuery::wordsOf(name).join(QString());
}

} // namespace

std::optional<QString> AgentWorkspacePolicy::firstExistingDirectory(const QString &text, const QString &home)
{
    for (const QString &mention : Spelling::pathsIn(text)) {
        const QString path = Paths::standardized(mention, home);
        // A directory that the text names is taken even if it is a weak workspace; only the parent
        // of a file has to pass that test.
        if (directoryExists(path))
            return path;
        if (FileStamp::of(path) && !isWeakWorkspace(Paths::parent(path), home))
            return Paths::parent(path);
    }
    return std::nullopt;
}

std::optional<QString> AgentWorkspacePolicy::directoryAtEnd(const QString &text, const QString &home)
{
    const QString said = Spelling::quotedPathAtEnd(text);
    const QString path = Paths::standardized(said, home);
    // An empty quotation is ruled out here, whatever path it was standardized to. A file gives
    // nothing, unlike in firstExistingDirectory.
    return !said.isEmpty() && directoryExists(path) ? std::optional(path) : std::nullopt;
}

std::optional<QString> AgentWorkspacePolicy::projectOfAgent(const QString &name, const QList<AgentSession> &cards,
                                                            const QString &home)
{
    const QString wanted = joinedWords(name);
    for (const AgentSession &card : cards) {
        const QString &folder = card.projectFolder.isEmpty() ? card.cwd : card.projectFolder;
        // A name without words would equal a folder without words, so an empty one matches
        // nothing. The disk is asked last, once the cheaper comparisons have passed.
        if (!wanted.isEmpty() && joinedWords(Paths::lastComponent(folder)) == wanted && !isWeakWorkspace(folder, home)
            && !ProjectFolders::isAgentConfigCwd(folder, home) && directoryExists(folder))
            return Paths::standardized(folder, home);
    }
    return std::nullopt;
}

std::optional<QString> AgentWorkspacePolicy::folderInUsualPlaces(const QString &name, const QString &home)
{
    const QString wanted = joinedWords(name);
    const auto inOwnLanguage = [&home](const QString &folder) {
        return UserFolders::shared().inOwnLanguage(home + u'/' + folder);
    };
    QStringList roots;
    for (const std::string_view parent : ProjectFolders::parents)
        roots << inOwnLanguage(QString::fromLatin1(parent));
    // This goes one level deeper: with Documents/Work as a root, Documents/Work/lantern is found
    // too.
    for (const QString &root : {inOwnLanguage(u"Desktop"_s), inOwnLanguage(u"Documents"_s)}) {
        for (const QString &folder : listDirectoryNames(root)) {
            if (!ProjectFolders::nearestProjectRoot(root + u'/' + folder, home)) // each has its own "docs"
                roots << root + u'/' + folder;
        }
    }
    // The first of two equal roots stays, so the order of preference is kept.
    roots.removeDuplicates();
    for (const QString &root : std::as_const(roots)) {
        for (const QString &folder : listDirectoryNames(root)) {
            if (!wanted.isEmpty() && joinedWords(folder) == wanted)
                return root + u'/' + folder;
        }
    }
    return std::nullopt;
}
