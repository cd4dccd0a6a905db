#include "Desktop/Workspace/WorkspaceGrep.h"

#include "Desktop/Workspace/LineReader.h"
#include "Platform/Expression.h"
#include "Platform/ForeignPattern.h"
#include "Platform/Storage/FileText.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/ForbiddenPlaces.h"
#include "Safety/HostWorkspacePaths.h"

#include <QDirIterator>

using namespace Qt::StringLiterals;
using HostWorkspaceTools::realPath;

constexpr int mostFiles = 400;
constexpr qsizetype hitCharacters = 160;
constexpr qsizetype hitUnits = 4000; // a character may be a letter with a million accents

/// Hidden folders and those of other people's code, whose files would use up `mostFiles`.
static bool comesLast(const QString &folder)
{
    return folder.startsWith(u'.') || Text::isAmong(folder, {u"node_modules", u"build", u"target", u"dist", u"venv"});
}

/// Qt knows no "{ts,tsx}" and no "**".
static QRegularExpression pathsLike(const QString &glob)
{
    static const Expression wildcard(uR"([*?\[{])");
    QString pattern = QRegularExpression::wildcardToRegularExpression(
        glob.contains(wildcard) ? glob : "**"_L1 + glob + "**"_L1, QRegularExpression::UnanchoredWildcardConversion);
    pattern.replace("[^/]*[^/]*/"_L1, "(?:.*/)?"_L1).replace("[^/]*[^/]*"_L1, ".*"_L1);
    pattern.replace("\\{"_L1, "(?:"_L1).replace("\\}"_L1, ")"_L1).replace(u',', u'|');
    return Expression::compile("(?:/|\\A)(?:"_L1 + pattern + ")\\z"_L1);
}

namespace {

class Walk
{
public:
    Walk(const WorkspaceGrep::Request &request, const QRegularExpression &paths, ForeignPattern &pattern,
         const ToolDeadline &deadline)
        : m_request(request), m_paths(paths), m_pattern(pattern), m_deadline(deadline)
    {
    }

    QStringList hits()
    {
        if (QFileInfo(m_request.root).isDir())
            visitFolder(m_request.root, m_realRoot);
        else
            visitFile(m_request.root);
        m_isAmongOthers = true; // a hundred names there may look like those of secret files
        while (!m_last.isEmpty() && !isDone()) {
            const auto [folder, realFolder] = m_last.takeFirst();
            visitFolder(folder, realFolder);
        }
        return m_hits;
    }

    bool leftFilesOut() const { return m_isFull || m_deadline.isOver(); }
    const QStringList &secrets() const { return m_secretNames; }
    const QStringList &documents() const { return m_documentNames; }
    const QStringList &tooMuch() const { return m_tooMuch; }

private:
    bool isDone() const { return m_isFull || m_hits.size() >= m_request.maxMatches || m_deadline.isOver(); }

    void visitFolder(const QString &folder, const QString &realFolder)
    {
        QDirIterator entries(folder, QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
        while (!isDone() && entries.hasNext()) {
            const QFileInfo entry = entries.nextFileInfo();
            const QString path = entry.filePath();
            const bool isWanted =
                entry.isDir() ? !entry.isSymLink() && entry.fileName() != ".git"_L1 : path.contains(m_paths);
            if (!isWanted)
                continue;
            const QString real =
                entry.isSymLink() ? realPath(path) : Paths::standardized(realFolder + u'/' + entry.fileName(), {});
            if (!Paths::isWithin(real, m_realRoot))
                continue;
            if (m_secrets.secretPathReason(path) || (real != path && m_secrets.secretPathReason(real))) {
                if (!m_isAmongOthers)
                    m_secretNames << QDir(m_request.root).relativeFilePath(path);
            } else if (entry.isDir() && comesLast(entry.fileName())) {
                m_last << std::pair(path, real);
            } else if (entry.isDir()) {
                visitFolder(path, real);
            } else {
                visitFile(real);
            }
        }
    }

    void visitFile(const QString &path)
    {
        static const Expression document(uR"((?i)\.(?:pdf|od[tsp]|(?:doc|xls|ppt)x?)\z)");
        const bool isWithinWorkspace = Paths::isWithin(m_request.root, m_request.workspace);
        const QString name = isWithinWorkspace ? QString(path).remove(m_request.workspace + u'/') : path;
        if (document->match(path).hasMatch()) {
            if (!m_isAmongOthers)
                m_documentNames << name;
            return;
        }
        m_isFull = m_files == mostFiles;
        if (m_isFull)
            return;
        ++m_files;
        const qsizetype hitsBefore = m_hits.size(), tooMuchBefore = m_tooMuch.size();
        LineReader lines(path, m_deadline);
        for (qint64 number = 1; m_hits.size() < m_request.maxMatches && !m_deadline.isOver(); ++number) {
            const auto bytes = lines.next();
            if (!bytes)
                return;
            if (bytes->contains('\0')) { // no text after all
                m_hits.resize(hitsBefore);
                return m_tooMuch.resize(tooMuchBefore);
            }
            if (lines.isInKey())
                continue;
            const QString line = FileText::decoded(*bytes);
            const auto found = m_pattern.findIn(line);
            if (found == ForeignPattern::Found::Unknown && !m_deadline.isOver())
                m_tooMuch << u"%1:%2"_s.arg(name, QString::number(number));
            if (found == ForeignPattern::Found::Yes)
                m_hits << u"%1:%2: %3"_s.arg(name, QString::number(number),
                                             Text::clipped(line.left(hitUnits), hitCharacters));
        }
    }

    const WorkspaceGrep::Request &m_request;
    const QRegularExpression &m_paths;
    ForeignPattern &m_pattern;
    const ToolDeadline &m_deadline;
    const ForbiddenPlaces m_secrets;
    const QString m_realRoot = realPath(m_request.root);
    QList<std::pair<QString, QString>> m_last; ///< the folders to search last, each with its real path
    QStringList m_hits;
    QStringList m_secretNames; ///< that were not searched
    QStringList m_documentNames; ///< neither
    QStringList m_tooMuch; ///< lines in which the pattern can't be searched
    int m_files = 0;
    bool m_isFull = false;
    bool m_isAmongOthers = false;
};

} // namespace

/// `reason` has a place for the count.
static QString notSearched(const QString &reason, const QStringList &names)
{
    if (names.isEmpty())
        return {};
    return "\nNot searched, as "_L1 + reason.arg(names.size()) + ", such as "_L1 + names.mid(0, 8).join(u", "_s);
}

MacActionResult WorkspaceGrep::run(const Request &request, const ToolDeadline &deadline)
{
    if (!QFileInfo::exists(request.root))
        return MacActionResult::failed(u"grep"_s, "Path not found: "_L1 + request.root);
    ForeignPattern pattern(request.pattern, request.letterCase, [&deadline] { return !deadline.isOver(); });
    const QRegularExpression paths = pathsLike(request.glob);
    if (!pattern.isValid() || !paths.isValid())
        return MacActionResult::failed(u"grep"_s, u"bad pattern"_s);
    Walk walk(request, paths, pattern, deadline);
    const QStringList hits = walk.hits();
    QString rest;
    if (hits.size() >= request.maxMatches)
        rest = u"\nThe search ended there: there may be more."_s;
    else if (walk.leftFilesOut())
        rest = u"\nNot all files were searched. Name a folder or a glob for the others."_s;
    if (!walk.secrets().isEmpty())
        rest += "\nNot searched, "_L1 + ForbiddenPlaces::mentioned(walk.secrets());
    rest += notSearched(u"only a command can read them: %1 document(s)"_s, walk.documents());
    rest += notSearched(u"the pattern is too much for them: %1 line(s)"_s, walk.tooMuch());
    if (!hits.isEmpty())
        return {.action = u"grep"_s, .detail = u"%1 hit(s)\n"_s.arg(hits.size()) + hits.join(u'\n') + rest};
    if (deadline.isOver())
        return MacActionResult::failed(u"grep"_s, u"timed out (8s). Use a live agent window for long searches."_s);
    if (!walk.tooMuch().isEmpty())
        return MacActionResult::failed(u"grep"_s, u"found nothing, but could not search everything"_s + rest);
    return {.action = u"grep"_s, .detail = u"no matches for %1 under %2"_s.arg(request.pattern, request.root) + rest};
}
