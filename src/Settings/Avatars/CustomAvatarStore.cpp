/*
 * Keeps imported models in one folder, each as a file named by its UUID, with an index that holds
 * their names and sizes. An import copies the file under a hidden partial name, validates that
 * copy, and only then commits it by renaming it and saving the index. The lock guards the cached
 * index, not the slow copying, so the limit on models is checked both before and after. Methods
 * ending in "Locked" expect the caller to hold the lock.
 */
#include "Settings/Avatars/CustomAvatarStore.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Text.h"
#include "Settings/Avatars/AvatarModelCatalog.h"

#include <QDir>
#include <QScopeGuard>
#include <QUuid>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using Error = CustomAvatarImportError;

static constexpr qsizetype longestName = 32;
static constexpr qint64 largestIndex = 65'536;
static constexpr qint64 copyChunk = 1'048'576;

/// The open file is tested, not its path, and a named pipe does not stall the opening.
static std::optional<Error> copyRegularFile(const QString &from, const QString &to, qint64 limit)
{
    const int descriptor = open(QFile::encodeName(from).constData(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0)
        return Error{Error::NotAFile};
    // A QFile opened on a descriptor does not close it by default, so this guard does, after
    // `source` is gone.
    const auto closing = qScopeGuard([descriptor] { close(descriptor); });
    struct stat status{};
    if (fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        return Error{Error::NotAFile};
    const Error tooLarge{Error::Invalid, VRMValidationError::TooLarge};
    if (status.st_size > limit)
        return tooLarge;

    QFile source, copy(to);
    if (!source.open(descriptor, QFile::ReadOnly | QFile::Unbuffered) || !copy.open(QFile::WriteOnly))
        return Error{Error::Io};
    QByteArray chunk(copyChunk, Qt::Uninitialized);
    // With a limit of 10, the pass at 10 copied bytes asks for one more: none means success, while
    // one makes 11 and ends the loop as too large.
    for (qint64 copied = 0; copied <= limit;) { // a byte more than the limit tells of a file that grows
        const qint64 count = source.read(chunk.data(), std::min(copyChunk, limit - copied + 1));
        // At the end of the file a failed flush falls through to the next test and is reported as
        // Io.
        if (count == 0 && copy.flush())
            return std::nullopt;
        if (count <= 0 || copy.write(chunk.constData(), count) != count)
            return Error{Error::Io};
        copied += count;
    }
    return tooLarge;
}

static QString displayName(const QString &path)
{
    // Keeps letters, marks, digits, spaces and "-_."; "My model (v2).vrm" gives "My model v2".
    static const Expression unwanted(uR"([^\p{L}\p{M}\p{N} \-_.])");
    const QString name = QFileInfo(path).completeBaseName().remove(unwanted).trimmed();
    return name.isEmpty() ? u"Custom"_s : Text::first(name, longestName);
}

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
    // "~/Avatars" becomes the home folder and "/Avatars", while "~other/Avatars" stays as it is,
    // since its first part is not "~" alone.
    return chosen.section(u'/', 0, 0) == "~"_L1 ? platform.folders.home + chosen.mid(1) : chosen;
}

QList<CustomAvatar> CustomAvatarStore::list()
{
    const std::scoped_lock lock(m_guard);
    return loadLocked();
}

CustomAvatarStore::Imported CustomAvatarStore::importFile(const QString &path)
{
    if (list().size() >= mostModels) // also sweeps, before there is a copy that must not be swept
        return Error{Error::Full};
    if (!QDir().mkpath(m_root))
        return Error{Error::Io};

    // This form, lower case without braces, is the one that `isUUID` accepts; `fileURL` and
    // `remove` turn down others.
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    const QString partial = m_root + "/."_L1 + id + ".partial"_L1;
    // Covers each early return; after a successful rename nothing is left under this name.
    const auto tidying = qScopeGuard([&partial] { QFile::remove(partial); });
    // A link that the user chose is resolved here, as the opening itself refuses one. From here on
    // the copy is examined, so a later change to the source does not matter.
    if (const auto error = copyRegularFile(QFileInfo(path).canonicalFilePath(), partial, VRMFileValidator::largestFile))
        return *error;
    const auto info = VRMFileValidator::validateFile(partial);
    if (!info)
        return Error{Error::Invalid, info.error()};
    return commit(
        {id, info->name.value_or(displayName(path)), QFileInfo(partial).size(), Platform::current().clock->now()},
        partial);
}

CustomAvatarStore::Imported CustomAvatarStore::commit(const CustomAvatar &avatar, const QString &partial)
{
    const std::scoped_lock lock(m_guard);
    // Another import may have taken the last place while this one was copying.
    if (loadLocked().size() >= mostModels)
        return Error{Error::Full};
    // The file is in place before the index names it. If either step fails, the file is deleted
    // again below.
    if (QFile::rename(partial, modelPath(avatar.id)) && saveLocked(loadLocked() + QList{avatar}))
        return avatar;
    QFile::remove(modelPath(avatar.id));
    return Error{Error::Io};
}

void CustomAvatarStore::remove(const QString &id)
{
    // The id becomes part of a path that is deleted, so only a bare UUID may pass, without the
    // "user-" prefix.
    if (!AvatarModelCatalog::isUUID(id))
        return;
    const std::scoped_lock lock(m_guard);
    QList<CustomAvatar> rest = loadLocked();
    rest.removeIf([&id](const CustomAvatar &avatar) { return avatar.id == id; });
    // If the index can't be saved, the file stays, and the model remains listed and usable.
    if (saveLocked(rest))
        QFile::remove(modelPath(id));
}

// Takes no lock, so `readIndex` can call it while the lock is held. A symbolic link in the model's
// place counts as missing.
std::optional<QString> CustomAvatarStore::fileURL(const QString &id) const
{
    const QFileInfo file(modelPath(id));
    if (!AvatarModelCatalog::isUUID(id) || !file.isFile() || file.isSymLink())
        return std::nullopt;
    return file.canonicalFilePath();
}

QString CustomAvatarStore::indexPath() const
{
    return m_root + "/avatars.json"_L1;
}

QString CustomAvatarStore::modelPath(const QString &id) const
{
    return m_root + u'/' + id + ".vrm"_L1;
}

const QList<CustomAvatar> &CustomAvatarStore::loadLocked()
{
    // Read from disk once; afterwards `saveLocked` keeps the cache current, and changes made to
    // the index from outside go unnoticed.
    if (!m_cache) {
        sweepPartialsLocked();
        m_cache = readIndex();
    }
    return *m_cache;
}

bool CustomAvatarStore::saveLocked(const QList<CustomAvatar> &avatars)
{
    const QString index = indexPath();
    // `readIndex` takes so large an index for empty, so saving over it would lose its entries.
    // Unless `keepDamaged` succeeds, nothing is written.
    if (QFileInfo(index).size() > largestIndex && !JsonFile::keepDamaged(index))
        return false;
    if (!JsonFile::save(index, avatars, {QJsonDocument::Indented, Files::Readers::OwnerOnly}))
        return false;
    // Set only after the save has succeeded, so that the cache does not run ahead of the disk.
    m_cache = avatars;
    return true;
}

void CustomAvatarStore::sweepPartialsLocked() const
{
    QDir root(m_root);
    // The names begin with a dot, so without the Hidden flag they would not be found.
    for (const QString &name : root.entryList({u".*.partial"_s}, QDir::Files | QDir::Hidden | QDir::System))
        root.remove(name);
}

QList<CustomAvatar> CustomAvatarStore::readIndex() const
{
    const QString index = indexPath();
    if (QFileInfo(index).size() > largestIndex)
        return {};

    QList<CustomAvatar> kept;
    for (CustomAvatar avatar : JsonFile::load<QList<CustomAvatar>>(index).value_or(QList<CustomAvatar>())) {
        const bool isKept =
            std::ranges::any_of(kept, [&avatar](const CustomAvatar &other) { return other.id == avatar.id; });
        // Of entries with the same id the first stays, and one without a usable file is dropped.
        // The index itself changes only at the next save.
        if (isKept || !fileURL(avatar.id))
            continue;
        avatar.name = Text::first(avatar.name, longestName);
        kept << avatar;
    }
    return kept.mid(0, mostModels);
}
