/*
 * Finds the path of the file that a window's title names. A pattern takes the file name from the
 * title; candidate places are then gathered from the title and from the arguments of the process
 * that owns the window, and the first that is a file on disk wins. If none is, the recently used
 * files are asked for the latest of that name. Nothing is kept between calls.
 */
#include "Companion/Underlay/EditedFile.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Processes.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RecentFiles.h"

#include <QDir>

using namespace Qt::StringLiterals;

/// Titles such as "~/tea house/client.py - Mousepad", "client.py (~/tea house) - GVIM" and "client.py - ~/tea house -
/// Geany" tell where the file is.
static QString placeInTitle(const QString &title, const QString &name)
{
    static const Expression path(uR"((?:^|[\s(*])(~?/(?:(?!\s[-–—]\s)[^()])*))");
    const QString place = path->match(title).captured(1);
    // From "(~/tea house)" the pattern takes only the folder, so the name is joined on; "~/tea
    // house/client.py" already ends with it.
    return place.isEmpty() || place.endsWith(name) ? place : place + u'/' + name;
}

QString EditedFile::of(const DesktopWindow &window, const QString &title)
{
    // "client.py", "*notes.txt"
    static const Expression fileName(uR"((?<![^\s/*●•])([^\s/*●•():"<>|]+\.[A-Za-z]\w{0,9})(?![\w./]))");
    const QString name = fileName->match(title).captured(1);
    if (name.isEmpty())
        return {};
    const Platform &platform = Platform::current();
    const QString &home = platform.folders.home;
    QStringList places{Paths::standardized(placeInTitle(title, name), home)};
    const QDir workingFolder(platform.processes->folder(window.ownerPid));
    for (const QString &argument : platform.processes->arguments(window.ownerPid).value_or(QStringList()).mid(1)) {
        // A relative argument counts from the folder of the process: "api/client.py" run in
        // "/acme" gives "/acme/api/client.py".
        if (argument.section(u'/', -1) == name)
            places << workingFolder.absoluteFilePath(argument);
    }
    const auto isFile = [](const QString &path) {
        const auto stamp = FileStamp::of(path);
        return stamp && !stamp->isFolder;
    };
    const auto found = std::ranges::find_if(places, isFile);
    return found == places.end() ? RecentFiles::latestNamed(name, home) : *found;
}
