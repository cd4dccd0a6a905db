#pragma once

#include <QStringList>

#include <optional>

/// Which Node may run the messaging gateway.
namespace NodeBinaryPolicy {

struct Pin
{
    QString path;
    QString sha256;
};

QStringList systemCandidates();
/// Whether a Node at this place needs a pin.
bool isUnpinnedWritableNodePath(const QString &path, const QString &home);
std::optional<QString> sha256Hex(const QString &path);
/// A pin decides alone. Reads the disk: not for the main thread.
std::optional<QString> resolveNodePath(const Pin &pin, const QString &home,
                                       const QStringList &candidates = systemCandidates());

} // namespace NodeBinaryPolicy
