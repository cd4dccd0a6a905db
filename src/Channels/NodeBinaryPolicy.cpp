/*
 * Picks the Node binary by its pin if there is one, and otherwise takes the first candidate whose
 * real place is acceptable. Links are resolved before a path is judged or hashed, so the answer is
 * about the file that would run.
 */
#include "Channels/NodeBinaryPolicy.h"

#include "Channels/MessagingGatewayPolicy.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

#include <QCryptographicHash>
#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

/// With its links resolved.
static std::optional<QString> executableAt(const QString &path)
{
    const QFileInfo file(path.trimmed());
    return file.isFile() && file.isExecutable() ? std::optional(file.canonicalFilePath()) : std::nullopt;
}

QStringList NodeBinaryPolicy::systemCandidates()
{
    return {u"/usr/bin/node"_s, u"/opt/homebrew/bin/node"_s, u"/usr/local/bin/node"_s};
}

bool NodeBinaryPolicy::isUnpinnedWritableNodePath(const QString &path, const QString &home)
{
    // Lower case, because the folder names below are written so: "/opt/homebrew/Cellar/node"
    // matches as well.
    const QString lower = Paths::standardized(path, home).toLower();
    return MessagingGatewayPolicy::isModelWritablePath(path, home)
        || Text::containsAny(lower, {u"/homebrew/", u"/cellar/"}) || Paths::isWithin(lower, u"/usr/local")
        || Paths::isWithin(lower, u"/opt/homebrew");
}

std::optional<QString> NodeBinaryPolicy::sha256Hex(const QString &path)
{
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    // A file that cannot be opened or read gives no sum, and so matches no pin.
    if (!file.open(QIODevice::ReadOnly) || !hash.addData(&file))
        return std::nullopt;
    return QString::fromLatin1(hash.result().toHex());
}

std::optional<QString> NodeBinaryPolicy::resolveNodePath(const Pin &pin, const QString &home,
                                                         const QStringList &candidates)
{
    if (!pin.path.trimmed().isEmpty()) {
        const auto node = executableAt(pin.path);
        // A pin that fails ends the search without a look at the candidates. One that matches may
        // lie in a writable place, as its content has been compared.
        return node && sha256Hex(*node) == pin.sha256.trimmed().toLower() ? node : std::nullopt;
    }
    for (const QString &candidate : candidates) {
        // /usr/local/bin/node is refused as a plain file, but accepted as a link to /usr/bin/node.
        if (auto node = executableAt(candidate); node && !isUnpinnedWritableNodePath(*node, home))
            return node;
    }
    return std::nullopt;
}
