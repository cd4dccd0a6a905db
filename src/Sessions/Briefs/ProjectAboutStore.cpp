/*
 * Finds a short description of the project a session works on: from a built-in catalog, else from
 * the README, the manifest or the kind of package in the project's root. about() may read files
 * and remembers the root for each folder and the text for each root. lastKnown() answers from the
 * catalog and that memory alone, so it has nothing to tell of a folder until about() has looked at
 * it.
 */
#include "Sessions/Briefs/ProjectAboutStore.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

constexpr int mostFoldersUp = 5;
constexpr qint64 readmeBytes = 256 * 1024;
constexpr qint64 manifestBytes = 1024 * 1024;

constexpr struct
{
    std::array<QStringView, 3> words;
    QStringView description;
} catalog[] = {
    {{u"brill-haven", u"brill haven", u"brillhaven"},
     u"A desktop assistant that watches and instructs your coding agents."},
    {{u"corvanel-reel", u"corvanel reel"}, u"A command-line tool that records and cuts product demo reels."},
    {{u"corvanel-ax"}, u"A command-line tool that reads and operates apps through Accessibility."},
};

// The names and the folder are searched as one text, so a catalog word anywhere in the path is
// enough. The first entry that matches wins.
std::optional<QString> catalogBlurb(const QString &projectName, const QString &spokenName, const QString &cwd)
{
    const QString names = QStringList{projectName, spokenName, cwd}.join(u' ').toLower();
    for (const auto &[words, description] : catalog) {
        if (Text::containsAny(names, words))
            return description.toString();
    }
    return {};
}

// Climbs from the folder to the nearest one that has a README or a manifest. The folder itself is
// the first of the five steps: from /a/b/c/d/e/f the last one looked at is /a/b. If none has a
// mark, the folder it began with is the root.
QString projectRoot(const QString &cwd)
{
    QString folder = cwd;
    for (int step = 0; step < mostFoldersUp && !folder.isEmpty(); ++step, folder = Paths::parent(folder)) {
        for (const auto mark : {"/README.md"_L1, "/package.json"_L1, "/Package.swift"_L1}) {
            if (FileStamp::of(folder + mark))
                return folder;
        }
    }
    return cwd;
}

std::optional<qint64> newestMtime(const QString &root)
{
    std::optional<qint64> newest;
    for (const auto name : {"/README.md"_L1, "/package.json"_L1}) {
        // An empty optional is less than any value, so the first stamp found replaces it. If
        // neither file exists the result stays empty, which is compared like any other state of
        // the root.
        if (const auto stamp = FileStamp::of(root + name))
            newest = std::max(newest, std::optional(stamp->modifiedNanoseconds));
    }
    return newest;
}

/// What is read here goes to the brain, and a cloned repository's link could lead to any file of the user.
QByteArray readWithin(const QString &root, QLatin1StringView name, qint64 bytes)
{
    // Links are resolved on both sides before the paths are compared; otherwise a link inside the
    // root would pass for a file of the project.
    const QString path = QFileInfo(root + name).canonicalFilePath();
    const QString folder = QFileInfo(root).canonicalFilePath();
    // The file must lie within the root, have no hidden folder or name below it, and not be named
    // like a secret. The first test has to come first, as slicing off the root needs a path that
    // is at least as long.
    const bool isPlain = Paths::isWithin(path, folder) && !path.sliced(folder.size()).contains("/."_L1)
        && !HostWorkspaceTools::basenameIsSecret(Paths::lastComponent(path));
    return isPlain ? Files::firstBytes(path, bytes) : QByteArray();
}

QString loadAbout(const QString &root)
{
    // The README comes first, as it is written for readers; the manifest's description follows,
    // and the package's name is the last resort.
    if (const auto blurb =
            ProjectAboutStore::extractReadmeBlurb(QString::fromUtf8(readWithin(root, "/README.md"_L1, readmeBytes))))
        return *blurb;
    const QJsonValue manifest = Json::parse(readWithin(root, "/package.json"_L1, manifestBytes));
    if (const QString description = manifest["description"_L1].toString().trimmed(); !description.isEmpty())
        return description;
    return FileStamp::of(root + "/Package.swift"_L1) ? u"Swift package at %1."_s.arg(Paths::lastComponent(root))
                                                     : QString();
}

// An empty text is stored to remember that a root has no description, which spares reading it
// again. Callers get no value instead.
std::optional<QString> unlessEmpty(const QString &text)
{
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

} // namespace

ProjectAboutStore &ProjectAboutStore::shared()
{
    return Platform::current().shared<ProjectAboutStore>();
}

ProjectAboutStore::ProjectAboutStore() : m_home(Platform::current().folders.home) {}

std::optional<QString> ProjectAboutStore::about(const QString &projectName, const QString &spokenName,
                                                const QString &cwd)
{
    if (const auto blurb = catalogBlurb(projectName, spokenName, cwd))
        return blurb;
    const QString root = projectRoot(Paths::expandingTilde(cwd, m_home));
    if (root.isEmpty())
        return {};
    // Taken before the files are read: if one changes in the meantime, the stored time is the
    // older one and the next call reads again.
    const std::optional<qint64> mtime = newestMtime(root);
    // Stored under the folder as it was passed in, before the tilde is expanded, because
    // lastKnown() looks it up in that form.
    m_roots.store(cwd, root);
    if (const auto entry = m_cache.find(root); entry && entry->mtime == mtime)
        return unlessEmpty(entry->text);
    const auto found = RemoteFolders::look(root, [root] { return loadAbout(root); });
    // No answer is not the same as an empty one: nothing is stored, so a later call tries again.
    if (!found)
        return {};
    const QString text = *found;
    m_cache.store(root, {mtime, text});
    return unlessEmpty(text);
}

std::optional<QString> ProjectAboutStore::lastKnown(const QString &projectName, const QString &spokenName,
                                                    const QString &cwd) const
{
    if (const auto blurb = catalogBlurb(projectName, spokenName, cwd))
        return blurb;
    // A folder not seen before gives an empty root.
    const auto entry = m_cache.find(m_roots.find(cwd).value_or(QString()));
    return entry ? unlessEmpty(entry->text) : std::nullopt;
}

// Takes the first paragraph of prose, with its lines joined by blanks. Badges, pictures, tables,
// lists and HTML comments are skipped without ending it; a code block ends the search.
std::optional<QString> ProjectAboutStore::extractReadmeBlurb(const QString &readme)
{
    static const Expression lineBreak(uR"(\R)");
    QString paragraph;
    bool hasSeenHeading = false;
    for (const QString &each : readme.split(lineBreak)) {
        const QString line = each.trimmed();
        if (line.isEmpty() || line.startsWith(u'#')) {
            // A blank line or heading ends a paragraph that has begun. Before that, the first
            // heading is passed as the title, but a second one ends the search, since what follows
            // belongs to a section and not to the project as a whole.
            if (!paragraph.isEmpty() || (!line.isEmpty() && std::exchange(hasSeenHeading, true)))
                break;
        } else if (line.startsWith("```"_L1)) {
            break;
        } else if (!Text::startsWithAny(line, {u"[![", u"![", u"|", u"- ", u"* ", u"<!--"})) {
            paragraph += paragraph.isEmpty() ? line : u' ' + line;
            // Enough has been gathered at 40 characters if there is a full stop among them,
            // otherwise at 80.
            if (Text::isLongerThan(paragraph, paragraph.contains(u'.') ? 39 : 79))
                break;
        }
    }
    paragraph = paragraph.simplified();
    // Fewer than 24 characters are too little to describe a project, so the caller goes on to the
    // manifest.
    return Text::isLongerThan(paragraph, 23) ? std::optional(Text::clipped(paragraph, 160, 157)) : std::nullopt;
}
