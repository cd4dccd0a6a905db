#pragma once

#include <QString>

#include <cmath>

namespace QuotaDisplay {

/// 42.5 is "43%".
inline QString formatUsedPercent(double percent)
{
    return QString::number(std::isfinite(percent) ? std::llround(percent) : 0) + u'%';
}

} // namespace QuotaDisplay
