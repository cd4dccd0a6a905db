#pragma once

#include "Platform/Result.h"
#include "Settings/Avatars/CustomAvatar.h"
#include "Settings/Avatars/CustomAvatarImportError.h"

#include <mutex>

/// The folder of imported models, and its index. Safe from any thread.
class CustomAvatarStore
{
public:
    using Imported = Result<CustomAvatar, CustomAvatarImportError>;

    static constexpr qsizetype mostModels = 8;

    explicit CustomAvatarStore(QString root = defaultRoot()) : m_root(std::move(root)) {}

    static CustomAvatarStore &shared();
    static QString defaultRoot();

    /// Those whose files exist, in the order of their import. The index is read once.
    QList<CustomAvatar> list();
    /// Copies and checks the model. A failure leaves nothing behind.
    Imported importFile(const QString &path);
    /// It stays in the list if the index can't be written.
    void remove(const QString &id);
    /// The model's file, whether or not the index lists it. Neither the id nor a link can lead out of the folder.
    std::optional<QString> fileURL(const QString &id) const;

private:
    const QList<CustomAvatar> &loadLocked();
    QList<CustomAvatar> readIndex() const;
    bool saveLocked(const QList<CustomAvatar> &avatars);
    void sweepPartialsLocked() const;
    Imported commit(const CustomAvatar &avatar, const QString &partial);
    QString indexPath() const;
    QString modelPath(const QString &id) const;

    const QString m_root;
    std::mutex m_guard;
    std::optional<QList<CustomAvatar>> m_cache;
};
