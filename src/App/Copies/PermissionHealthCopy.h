#pragma once

#include <QStringList>

/// What the health strip says about missing permissions and other copies.
namespace PermissionHealthCopy {

QString extraCopiesDetail(const QStringList &copies);
QString microphoneDetail();

} // namespace PermissionHealthCopy
