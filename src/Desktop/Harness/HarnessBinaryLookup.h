#pragma once

#include <QStringList>

/// Where a harness is installed; empty if it is not. Both look at the disk.
namespace HarnessBinaryLookup {

QString firstExecutable(const QStringList &candidates);
/// Among the `candidates`, else on the search path.
QString which(const QString &name, const QStringList &candidates);

} // namespace HarnessBinaryLookup
