#include "Settings/Avatars/CustomAvatarStore.h"

#include "Platform/BrillhavenAppSupport.h"
#include "Platform/JsonFile.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/Avatars/AvatarModelCatalog.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostModels = 8;
static constexpr qsizetype longestName = 32;
static constexpr qint64 largestIndex = 65'536;

CustomAvatarStore &CustomAvatarStore::shared()
{
    return Platform::current().shared<CustomAvatarStore>();
}

QString CustomAvatarStore::defaultRoot()
{
    const Platform &platform = Platform::current();
    const QString chosen = platform.preferences->standard().text(u"BrillhavenCustomAvatarsDir").value_or(QString());
    if (chosen.isEmpty())
        return BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/Avatars"_L1;
    return chosen.section(u'/', 0, 0) == "~"_L1 ? platform.folders.home + chosen.mid(1) : chosen;
}

QList<CustomAvatar> CustomAvatarStore::list()
{
    const std::scoped_lock lock(m_guard);
    if (!m_cache)
        m_cache = load();
    return *m_cache;
}

CustomAvatarStore::Imported CustomAvatarStore::importFile(const QString &)
{
    return CustomAvatarImportError{u"Importing models isn't available yet."_s};
}

void CustomAvatarStore::remove(const QString &id)
{
    if (!AvatarModelCatalog::isUUID(id))
        return;
    const std::scoped_lock lock(m_guard);
    QList<CustomAvatar> rest = m_cache ? *m_cache : load();
    rest.removeIf([&id](const CustomAvatar &avatar) { return avatar.id == id; });
    if (!JsonFile::save(indexPath(), rest, {.layout = QJsonDocument::Indented}))
        return;
    m_cache = rest;
    QFile::remove(modelPath(id));
}

QString CustomAvatarStore::indexPath() const
{
    return m_root + "/avatars.json"_L1;
}

QString CustomAvatarStore::modelPath(const QString &id) const
{
    return m_root + u'/' + id + ".vrm"_L1;
}

QList<CustomAvatar> CustomAvatarStore::load() const
{
    const QString index = indexPath();
    if (QFileInfo(index).size() > largestIndex)
        return {};

    QList<CustomAvatar> kept;
    for (CustomAvatar avatar : JsonFile::load<QList<CustomAvatar>>(index).value_or(QList<CustomAvatar>())) {
        const bool isKept =
            std::ranges::any_of(kept, [&avatar](const CustomAvatar &other) { return other.id == avatar.id; });
        if (isKept || !hasFile(avatar.id))
            continue;
        avatar.name = Text::first(avatar.name, longestName);
        kept << avatar;
    }
    return kept.mid(0, mostModels);
}

/// Neither the id nor a link can lead out of the folder.
bool CustomAvatarStore::hasFile(const QString &id) const
{
    const QFileInfo file(modelPath(id));
    return AvatarModelCatalog::isUUID(id) && file.isFile() && !file.isSymLink();
}
