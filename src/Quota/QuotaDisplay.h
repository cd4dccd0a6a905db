#pragma once

#include <QDateTime>

#include <optional>

namespace QuotaDisplay {

/// 42.5 is "43%".
QString formatUsedPercent(double percent);
/// "just now", "3m ago"
QString relativeAge(const std::optional<QDateTime> &time, const QDateTime &now);

} // namespace QuotaDisplay
