#pragma once

#include "App/Copies/ExtraCopyReport.h"

/// What the health strip says about missing permissions and other copies.
namespace PermissionHealthCopy {

QString extraCopiesDetail(const QList<ExtraBrillhavenCopy> &copies);
QString microphoneDetail();

} // namespace PermissionHealthCopy
