#pragma once

#include <QString>

/// The places where a written file would change the system, or be run without the user's doing. The program asks the
/// user before it writes there.
namespace AskBeforeWriting {

/// The path must be resolved. It also counts where its links lead, so this looks at the disk.
bool isNeededFor(const QString &path, const QString &workspace);

} // namespace AskBeforeWriting
