/*
 * Works on paths as text alone: the disk is never asked, so links are not resolved and nothing
 * needs to exist. Callers that compare paths with `isWithin` should bring both into one form with
 * `standardized` first.
 */
#include "Platform/Storage/Paths.h"

#include <QStringList>

using namespace Qt::StringLiterals;

static QStringView withoutEndingSlashes(QStringView path)
{
    while (path.size() > 1 && path.endsWith(u'/'))
        path.chop(1);
    return path;
}

/// No component of this absolute path is empty, "." or "..".
static bool hasOnlyNames(QStringView path)
{
    for (qsizetype begin = 1, end = 1; end <= path.size(); ++end) {
        if (end < path.size() && path[end] != u'/')
            continue;
        // An empty component, "." and ".." are just the beginnings of ".." that a part of at most
        // two characters can be. So "/a//b" and "/a/" fail, while "/a/.b" passes.
        if (end - begin <= 2 && QStringView(u"..").startsWith(path.sliced(begin, end - begin)))
            return false;
        begin = end + 1;
    }
    return true;
}

QString Paths::expandingTilde(const QString &path, const QString &home)
{
    return path == "~"_L1 || path.startsWith("~/"_L1) ? home + path.sliced(1) : path;
}

QString Paths::abbreviatingHome(const QString &path, const QString &home)
{
    return path == home || path.startsWith(home + u'/') ? u'~' + path.sliced(home.size()) : path;
}

QString Paths::standardized(const QString &path, const QString &home)
{
    const QString whole = expandingTilde(path, home);
    const bool isAbsolute = whole.startsWith(u'/');
    if (isAbsolute && hasOnlyNames(whole))
        return whole;

    QStringList kept;
    for (const QString &component : whole.split(u'/', Qt::SkipEmptyParts)) {
        // Nothing lies above the root, so "/a/../../b" becomes "/b". In a relative path ".." is
        // kept, as it may lead out of the starting folder.
        if (isAbsolute && component == ".."_L1)
            kept.resize(std::max<qsizetype>(0, kept.size() - 1));
        else if (component != "."_L1)
            kept << component;
    }
    if (isAbsolute)
        return u'/' + kept.join(u'/');
    // "./" becomes ".", but an empty path stays empty.
    return kept.isEmpty() && !whole.isEmpty() ? u"."_s : kept.join(u'/');
}

QString Paths::lastComponent(const QString &path)
{
    const QStringView whole = withoutEndingSlashes(path);
    // "/usr/" gives "usr", and the root gives "/" rather than nothing.
    return (whole.size() > 1 ? whole.sliced(whole.lastIndexOf(u'/') + 1) : whole).toString();
}

QString Paths::parent(const QString &path)
{
    const QStringView whole = withoutEndingSlashes(path);
    // "/a/b" gives "/a", "/a" gives "/", and a bare name gives an empty text.
    return withoutEndingSlashes(whole.first(whole.lastIndexOf(u'/') + 1)).toString();
}

bool Paths::isWithin(QStringView path, QStringView folder)
{
    // The match must end at a slash: "/a/bc" is not within "/a/b". A folder is within itself, and
    // the root ends with its own slash.
    return !folder.isEmpty() && path.startsWith(folder)
        && (path.size() == folder.size() || folder.endsWith(u'/') || path[folder.size()] == u'/');
}
