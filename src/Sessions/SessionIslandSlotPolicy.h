#pragma once

#include <QString>

/// How the island's cards are grouped.
namespace SessionIslandSlotPolicy {

/// No mode, and the former "project", are "all".
QString normalizedGroupingMode(const QString &mode);

} // namespace SessionIslandSlotPolicy
