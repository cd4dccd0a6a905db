/*
 * Maps the agent's status to a phase and looks for that phase's clip in an ordered list of
 * folders. The list starts with the folder from the settings and goes on to the resource folders
 * and a checkout under the home folder. If a phase has no clip, another phase's clip takes its
 * place, and a still image can be sought in the same folders.
 */
#include "Companion/Avatars/VideoAvatarCatalog.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Platform/Storage/Paths.h"
#include "Settings/AvatarSettings.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

VideoAvatarPhase VideoAvatarCatalog::phaseOf(AgentStatus status)
{
    if (status == AgentStatus::Thinking || status == AgentStatus::Tooling)
        return VideoAvatarPhase::Thinking;
    return status == AgentStatus::Speaking ? VideoAvatarPhase::Speaking : VideoAvatarPhase::Standby;
}

QStringList VideoAvatarCatalog::searchPaths()
{
    const Platform &platform = Platform::current();
    const QString &home = platform.folders.home;
    const QString chosen = BrillhavenSettings::videoAvatarDirectory().trimmed();
    const auto sets = "/AvatarVideo"_L1;
    const QString meadow = sets + "/meadow-original"_L1;

    QStringList paths{Paths::expandingTilde(chosen, home)};
    if (const auto resources = BrillhavenResourceBundle::locate(platform.bundle))
        paths << resources->resourceFolder + meadow << resources->resourceFolder + sets;
    if (const QString &own = platform.bundle.resourceFolder; !own.isEmpty())
        paths << own + meadow << own + "/Brillhaven_Brillhaven.bundle/Resources"_L1 + meadow;
    const QString checkout = home + "/Desktop/brillhaven/Sources/Brillhaven/Resources"_L1;
    paths << checkout + meadow << checkout + sets;

    // An empty entry would make the search look in the root of the file system.
    paths.removeAll(QString());
    paths.removeDuplicates();
    return paths;
}

std::optional<QUrl> VideoAvatarCatalog::url(VideoAvatarPhase phase, const QStringList &folders)
{
    // The folder outranks the extension: a .mov in the first folder wins over an .mp4 in the
    // second.
    for (const QString &folder : folders) {
        for (const auto extension : {".mp4"_L1, ".mov"_L1}) {
            const QString path = folder + u'/' + Cases::rawValue(phase) + extension;
            if (QFileInfo(path).isFile())
                return QUrl::fromLocalFile(path);
        }
    }
    return std::nullopt;
}

std::optional<QUrl> VideoAvatarCatalog::loop(VideoAvatarPhase phase, const QStringList &folders)
{
    // The phase outranks the folder: its own clip in the last folder is preferred to a standby
    // clip in the first.
    for (const VideoAvatarPhase tried : {phase, VideoAvatarPhase::Standby, VideoAvatarPhase::Speaking}) {
        if (const auto clip = url(tried, folders))
            return clip;
    }
    return std::nullopt;
}

bool VideoAvatarCatalog::isAvailable()
{
    // A speaking clip is enough, as it stands in for standby; a thinking clip alone is not.
    return loop(VideoAvatarPhase::Standby).has_value();
}

QImage VideoAvatarCatalog::fallbackStill(const QStringList &folders)
{
    for (const QString &folder : folders) {
        for (const auto name : {"/face.png"_L1, "/standby.jpg"_L1, "/speaking.jpg"_L1}) {
            const QString path = folder + name;
            // A file that exists but can't be decoded is passed over for the next candidate.
            if (QImage still; QFileInfo(path).isFile() && still.load(path))
                return still;
        }
    }
    return {};
}

#include "moc_VideoAvatarCatalog.cpp"
