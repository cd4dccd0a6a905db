#pragma once

#include "Platform/Result.h"
#include "Settings/Avatars/CustomAvatar.h"

#include <mutex>

struct CustomAvatarImportError
{
    QString userMessage;
};

/// The folder of imported models, and its index. Safe from any thread.
class CustomAvatarStore
{
public:
    using Imported = Result<CustomAvatar, CustomAvatarImportError>;

    explicit CustomAvatarStore(QString root = defaultRoot()) : m_root(std::move(root)) {}

    static CustomAvatarStore &shared();
    static QString defaultRoot();

    /// Those whose files exist, in the order of their import. The index is read once.
    QList<CustomAvatar> list();
    /// Nothing can check a model's file yet, so each is refused.
    Imported importFile(const QString &path);
    /// It stays in the list if the index can't be written.
    void remove(const QString &id);

private:
    QList<CustomAvatar> load() const;
    QString indexPath() const;
    QString modelPath(const QString &id) const;
    bool hasFile(const QString &id) const;

    const QString m_root;
    std::mutex m_guard;
    std::optional<QList<CustomAvatar>> m_cache;
};
