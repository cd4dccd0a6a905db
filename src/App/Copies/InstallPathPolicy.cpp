/*
 * Brings paths into one form and judges from it what kind of copy lives there. Comparison, kind
 * and the shown texts all rest on normalize, so a bundle and any file inside it are treated alike.
 */
#include "App/Copies/InstallPathPolicy.h"

#include "Platform/Text.h"

#include <QDir>

using namespace Qt::StringLiterals;

QString InstallPathPolicy::normalize(const QString &path)
{
    QString given = path.trimmed();
    if (given.isEmpty())
        return {};
    // Only the user's own home is filled in; a path like ~name/x keeps its tilde.
    if (given == "~"_L1 || given.startsWith("~/"_L1))
        given.replace(0, 1, QDir::homePath());

    // The added slash lets a path that ends in .app match bundleEnd too.
    const QString whole = QDir::cleanPath(QDir::current().absoluteFilePath(given)) + u'/';
    constexpr auto bundleEnd = ".app/"_L1;
    // Searches from the back, so the innermost bundle wins:
    // /Applications/Brillhaven.app/Contents/MacOS/Brillhaven is cut to
    // /Applications/Brillhaven.app. The search stops at 0, where no character precedes the match.
    for (qsizetype at = whole.lastIndexOf(bundleEnd); at > 0; at = whole.lastIndexOf(bundleEnd, at - 1)) {
        if (whole[at - 1] != u'/') // a hidden folder named ".app" is no bundle
            return whole.first(at + bundleEnd.size() - 1);
    }
    return QDir::cleanPath(given);
}

bool InstallPathPolicy::isSamePath(const QString &one, const QString &other)
{
    return normalize(one).compare(normalize(other), Qt::CaseInsensitive) == 0;
}

InstallPathKind InstallPathPolicy::kind(const QString &path, const QString &home)
{
    const QString lower = normalize(path).toLower();
    const QString userApplications = normalize(normalize(home) + "/Applications"_L1).toLower();
    const bool isApplication = lower.endsWith(".app"_L1) || lower.contains(".app/"_L1);

    if (isApplication && lower.startsWith("/applications/"_L1))
        return InstallPathKind::PreferredApplications;
    if (isApplication && lower.startsWith(userApplications))
        return InstallPathKind::UserApplications;
    // The order of the tests decides: a bundle under DerivedData is reported as such, even if a
    // dist folder is also in its path. The patterns are in lower case because the path is.
    if (Text::containsAny(lower, {u"/deriveddata/", u"/build/products/debug"}))
        return InstallPathKind::DerivedData;
    if (Text::containsAny(lower, {u"/.build/", u"/checkouts/"}))
        return InstallPathKind::SwiftBuild;
    if (!isApplication)
        return InstallPathKind::Unpackaged;
    return lower.contains("/dist/"_L1) ? InstallPathKind::DistCopy : InstallPathKind::OtherApp;
}

QString InstallPathPolicy::shownPath(const QString &path)
{
    const QString normal = normalize(path);
    return normal.isEmpty() ? preferredPath : normal;
}

QString InstallPathPolicy::requestingCopyLine(const QString &path)
{
    return "This copy is requesting: "_L1 + shownPath(path);
}
