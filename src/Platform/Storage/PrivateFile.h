#pragma once

#include <QString>

namespace PrivateFile {

/// For a file that holds a secret: from now on only its owner can open it. True if others could until now. Links stay
/// as they are.
bool closeToOthers(const QString &path);

} // namespace PrivateFile
