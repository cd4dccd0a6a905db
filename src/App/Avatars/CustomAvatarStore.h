#pragma once

#include "App/Avatars/CustomAvatar.h"

#include <mutex>

/// The folder of imported models, and its index. Safe from any thread.
class CustomAvatarStore
{
public:
    explicit CustomAvatarStore(QString root = defaultRoot()) : m_root(std::move(root)) {}

    static CustomAvatarStore &shared();
    static QString defaultRoot();

    /// Those whose files exist, in the order of their import. The index is read once.
    QList<CustomAvatar> list();

private:
    QList<CustomAvatar> load() const;
    bool hasFile(const QString &id) const;

    const QString m_root;
    std::mutex m_guard;
    std::optional<QList<CustomAvatar>> m_cache;
};
