#pragma once

#include <QStringList>

namespace ProjectMentions {

/// The names in paths like "/home/wren/code/NAME" and "Desktop/NAME". A path of both forms counts twice.
QStringList mostFrequentFirst(QByteArrayView text);
/// The names that follow this folder's name in paths.
QStringList mostFrequentBelow(const QString &folderName, QByteArrayView text);

} // namespace ProjectMentions
