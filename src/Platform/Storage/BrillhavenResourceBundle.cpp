/*
 * Finds the folder `Brillhaven_Brillhaven.bundle` near a given bundle. `candidateURLs` lists the
 * places in order of preference, `candidateBundles` keeps those that are readable folders, and the
 * first of them wins. For the platform's own bundle, `locate` searches once and keeps the result
 * as a shared object, even if nothing was found.
 */
#include "Platform/Storage/BrillhavenResourceBundle.h"

#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>

using namespace Qt::StringLiterals;

static std::optional<Bundle> firstCandidate(const Bundle &bundle)
{
    const QList<Bundle> candidates = BrillhavenResourceBundle::candidateBundles(bundle);
    return candidates.isEmpty() ? std::nullopt : std::optional(candidates.first());
}

namespace {

// A folder that appears after the first search stays unnoticed as long as this platform lives. The
// message is logged once for the same reason.
struct CachedMainBundle
{
    const std::optional<Bundle> bundle = firstCandidate(Platform::current().bundle);

    CachedMainBundle()
    {
        if (!bundle)
            log(u"[Brillhaven] Brillhaven_Brillhaven.bundle was not found. Bundled files are skipped.");
    }
};

} // namespace

QList<QUrl> BrillhavenResourceBundle::candidateURLs(const Bundle &bundle)
{
    QStringList folders;
    // An empty folder name would lead to a path at the root of the file system.
    if (!bundle.resourceFolder.isEmpty())
        folders << bundle.resourceFolder;
    if (!bundle.executable.isEmpty())
        folders << QFileInfo(bundle.executable).path();
    folders << bundle.path + u"/Contents/MacOS"_s << bundle.path;

    QList<QUrl> urls;
    QSet<QString> seen;
    for (const QString &folder : std::as_const(folders)) {
        const QString path = folder + u"/Brillhaven_Brillhaven.bundle"_s;
        // Only the comparison uses the cleaned path: "/a/b/../c" and "/a/c" count as one place,
        // and the URL keeps the spelling that came first.
        const QString standard = QDir::cleanPath(path);
        if (!seen.contains(standard))
            urls << QUrl::fromLocalFile(path);
        seen << standard;
    }
    return urls;
}

QList<Bundle> BrillhavenResourceBundle::candidateBundles(const Bundle &bundle)
{
    QList<Bundle> bundles;
    for (const QUrl &url : candidateURLs(bundle)) {
        const QFileInfo folder(url.toLocalFile());
        if (folder.isDir() && folder.isReadable())
            bundles << Bundle{.path = folder.filePath(), .resourceFolder = folder.filePath()};
    }
    return bundles;
}

std::optional<Bundle> BrillhavenResourceBundle::locate(const Bundle &bundle)
{
    Platform &platform = Platform::current();
    // Other bundles are searched for anew at each call.
    return bundle.path == platform.bundle.path ? platform.shared<CachedMainBundle>().bundle : firstCandidate(bundle);
}
