#pragma once

#include <QString>

/// Where a written file would change the system, or be run without the user's doing.
namespace SensitivePlaces {

/// For a resolved path, and for where its links lead. Looks at the disk.
bool contain(const QString &path, const QString &workspace);

} // namespace SensitivePlaces
