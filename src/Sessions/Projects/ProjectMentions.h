#pragma once

#include <QStringList>

namespace ProjectMentions {

/// The names in paths like "/home/wren/code/NAME" and "Desktop/NAME". A path of both forms counts twice.
QStringList mostFrequentFirst(QByteArrayView text);
/// Those that follow the name of a folder.
QStringList mostFrequentBelow(const QString &folderName, QByteArrayView text);

} // namespace ProjectMentions
