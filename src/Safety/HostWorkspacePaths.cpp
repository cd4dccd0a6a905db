#include "Safety/HostWorkspacePaths.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Safety/ForbiddenPlaces.h"

#include <QFile>

#include <filesystem>

using namespace Qt::StringLiterals;

constexpr int mostLinks = 40; // as many as the kernel follows

static const QString &home()
{
    return Platform::current().folders.home;
}

QString HostWorkspaceTools::expand(const QString &path)
{
    const QString text = path.trimmed();
    const QString whole = text.startsWith("$HOME/"_L1) ? home() + text.sliced(5)
        : text == "~"_L1 || text.startsWith("~/"_L1)   ? Paths::expandingTilde(text, home())
                                                       : Paths::standardized(text, home());
    return UserFolders::shared().inOwnLanguage(whole);
}

QString HostWorkspaceTools::resolve(const QString &path, const QString &workspace)
{
    const QString root = Paths::standardized(expand(workspace), home());
    const QString expanded = expand(path);
    if (expanded.isEmpty())
        return root;
    const bool isBelowRoot = !expanded.startsWith(u'/') && !root.isEmpty();
    const QString whole = Paths::standardized(isBelowRoot ? root + u'/' + expanded : expanded, home());
    const bool isDesktop = (expanded == "desktop"_L1 || expanded == "Desktop"_L1) && !QFile::exists(whole);
    return isDesktop ? UserFolders::shared().desktop : whole;
}

QString HostWorkspaceTools::workspaceFolder(const QString &workspace)
{
    const QString folder = Paths::standardized(expand(workspace), home());
    if (folder.isEmpty())
        return UserFolders::shared().desktop;
    // A relative one would be judged by its text, and then be opened from wherever this program was started.
    return folder.startsWith(u'/') ? folder : expand(home() + u'/' + folder);
}

bool HostWorkspaceTools::pathIsInside(const QString &path, const QString &root)
{
    return Paths::isWithin(Paths::standardized(path, home()), Paths::standardized(root, home()));
}

QString HostWorkspaceTools::realPath(const QString &path)
{
    if (!path.startsWith(u'/'))
        return path;
    QByteArrayList ahead = QFile::encodeName(path).split('/');
    QByteArray reached;
    for (int links = 0; !ahead.isEmpty() && !reached.startsWith("/proc/");) {
        const QByteArray name = ahead.takeFirst();
        if (name == "..")
            reached.truncate(std::max<qsizetype>(0, reached.lastIndexOf('/')));
        if (name.isEmpty() || name == "." || name == "..")
            continue;

        const QByteArray next = reached + '/' + name;
        std::error_code problem;
        const std::filesystem::path target = std::filesystem::read_symlink(next.constData(), problem);
        if (problem == std::errc::filename_too_long || (!problem && ++links > mostLinks))
            return {};
        if (problem) {
            reached = next;
            continue;
        }
        ahead = QByteArray(target.c_str()).split('/') + ahead;
        if (target.is_absolute())
            reached.clear();
    }
    return reached.isEmpty() ? u"/"_s : QFile::decodeName(reached);
}

std::optional<QString> HostWorkspaceTools::deny(const QString &path)
{
    const ForbiddenPlaces forbidden;
    const QString expanded = expand(path);
    if (const auto refusal = forbidden.deny(expanded))
        return refusal;
    // "link " and "link/../x" lead elsewhere than their tidied forms.
    return path != expanded && path.startsWith(u'/') ? forbidden.deny(path) : std::nullopt;
}

std::optional<QString> HostWorkspaceTools::refusalOfNewFolder(const QString &path)
{
    QString folder = Paths::parent(realPath(path));
    if (folder.split(u'/').contains(".git"_L1))
        return "only git makes folders in "_L1 + folder;
    while (folder.size() > 1 && !QFile::exists(folder))
        folder = Paths::parent(folder);
    return ForbiddenPlaces().deny(folder);
}
