/*
 * Searches a fixed list of places for the orb's page and returns the first that exists as a local
 * file URL, or logs the failure and returns nothing.
 */
#include "Island/Orb/ThinkingOrbBundle.h"

#include "Platform/Log.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

std::optional<QUrl> ThinkingOrbBundle::pageURL(const Bundle &main, const std::optional<Bundle> &resources)
{
    const QString resourceFolder = resources ? resources->resourceFolder : QString();
    // The order is the precedence: the resource bundle, if given, wins over the folders of `main`.
    const std::pair<QString, QLatin1String> places[] = {
        {resourceFolder, "/"_L1},
        {resourceFolder, "/Resources/"_L1},
        {main.resourceFolder, "/"_L1},
        {main.resourceFolder, "/Brillhaven_Brillhaven.bundle/Contents/Resources/"_L1},
        {main.path, "/Contents/MacOS/Brillhaven_Brillhaven.bundle/Contents/Resources/"_L1},
        {main.path, "/Contents/MacOS/Brillhaven_Brillhaven.bundle/Resources/"_L1},
    };
    for (const auto &[base, below] : places) {
        const QString page = base + below + "ThinkingOrbs/index.html"_L1;
        // An empty base would turn the candidate into a path from the root of the file system,
        // such as /ThinkingOrbs/index.html, so it is skipped.
        if (!base.isEmpty() && QFileInfo::exists(page))
            return QUrl::fromLocalFile(page);
    }
    log(u"[ThinkingOrb] page not found in bundle");
    return std::nullopt;
}
