/*
 * Finds the folder that holds the avatar's page and maps addresses of the page's own scheme to
 * what they may read. Once webDirectory has chosen a root, resolve turns an address into a file
 * below it, userAvatarUUID picks out addresses of imported models, and mimeType labels a file by
 * its extension. No state is kept between calls, and a refused address comes back as an empty
 * optional.
 */
#include "Companion/Avatars/AvatarAssets.h"

#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Settings/Avatars/AvatarModelCatalog.h"

#include <QFileInfo>
#include <QHash>

using namespace Qt::StringLiterals;

static bool isOurs(const QUrl &address)
{
    return address.scheme() == AvatarAssets::scheme && address.host() == "bundle"_L1;
}

std::optional<QString> AvatarAssets::webDirectory(const Bundle &main)
{
    // The order is the search order: the first folder with an AvatarWeb/index.html wins.
    QStringList places{main.resourceFolder};
    if (const auto resources = BrillhavenResourceBundle::locate(main))
        places << resources->resourceFolder;
    if (!main.executable.isEmpty()) {
        const QString beside = QFileInfo(main.executable).path() + "/Brillhaven_Brillhaven.bundle"_L1;
        places << beside + "/Contents/Resources"_L1 << beside + "/Resources"_L1;
    }
    for (const QString &place : places) {
        // An empty folder must be skipped, or the test would look for "/AvatarWeb/index.html" at
        // the root of the file system.
        if (!place.isEmpty() && QFileInfo::exists(place + "/AvatarWeb/index.html"_L1))
            return place + "/AvatarWeb"_L1;
    }
    return std::nullopt;
}

std::optional<QString> AvatarAssets::userAvatarUUID(const QUrl &address)
{
    // Empty pieces are kept on purpose: "/user-avatars/X.vrm" gives "", "user-avatars" and
    // "X.vrm". A doubled slash or a deeper path changes the count and is refused before any piece
    // is read.
    const QStringList pieces = address.path().split(u'/');
    if (!isOurs(address) || pieces.size() != 3 || !pieces[0].isEmpty() || pieces[1] != "user-avatars"_L1
        || !pieces[2].endsWith(".vrm"_L1))
        return std::nullopt;
    const QString id = pieces[2].chopped(4);
    return AvatarModelCatalog::isUUID(id) ? std::optional(id) : std::nullopt;
}

std::optional<QString> AvatarAssets::resolve(const QUrl &address, const QString &root)
{
    // The root is made canonical too, since the prefix test below compares it with a path whose
    // links are resolved. A root that doesn't exist gives an empty string.
    const QString folder = QFileInfo(root).canonicalFilePath();
    const QStringList parts = address.path().split(u'/', Qt::SkipEmptyParts);
    const auto isUnsafe = [](const QString &part) { return part == "."_L1 || part == ".."_L1 || part.contains(u'\0'); };
    if (!isOurs(address) || folder.isEmpty() || parts.isEmpty() || std::ranges::any_of(parts, isUnsafe))
        return std::nullopt;
    const QString path = QFileInfo(folder + u'/' + parts.join(u'/')).canonicalFilePath();
    // The slash matters: without it, root "/a/web" would also accept "/a/web2/x". A missing file
    // has an empty canonical path and fails here as well.
    if (!path.startsWith(folder + u'/') || !QFileInfo(path).isFile())
        return std::nullopt;
    return path;
}

QByteArray AvatarAssets::mimeType(const QString &path)
{
    static const QHash<QString, QByteArray> mimeByExtension{
        {u"js"_s, "text/javascript"},
        {u"mjs"_s, "text/javascript"},
        {u"json"_s, "application/json"},
        {u"html"_s, "text/html; charset=utf-8"},
        {u"htm"_s, "text/html; charset=utf-8"},
        {u"css"_s, "text/css; charset=utf-8"},
        {u"svg"_s, "image/svg+xml"},
        {u"png"_s, "image/png"},
        {u"jpg"_s, "image/jpeg"},
        {u"jpeg"_s, "image/jpeg"},
        {u"wasm"_s, "application/wasm"},
    };
    // Only the part after the last dot counts, in any case: "a.min.JS" is looked up as "js".
    return mimeByExtension.value(QFileInfo(path).suffix().toLower(), "application/octet-stream");
}
