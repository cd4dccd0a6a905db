#pragma once

#include <QString>

/// The places where a written file would change the system, or be run without the user's doing. The program asks the
/// user before it writes there.
namespace AskBeforeWriting {

/// For a resolved path, and for where its links lead. Looks at the disk.
bool isNeededFor(const QString &path, const QString &workspace);

} // namespace AskBeforeWriting
