/*
 * Words percentages and ages for the usage display.
 */
#include "Quota/QuotaDisplay.h"

#include <cmath>

using namespace Qt::StringLiterals;

QString QuotaDisplay::formatUsedPercent(double percent)
{
    // Rounding NaN or infinity to an integer has no defined result, so these read "0%".
    return QString::number(std::isfinite(percent) ? std::llround(percent) : 0) + u'%';
}

QString QuotaDisplay::relativeAge(const std::optional<QDateTime> &time, const QDateTime &now)
{
    if (!time)
        return u"never"_s;
    const qint64 seconds = time->secsTo(now);
    // A time in the future gives negative seconds and lands here too.
    if (seconds < 15)
        return u"just now"_s;
    if (seconds < 60)
        return u"%1s ago"_s.arg(seconds);
    return seconds < 3600 ? u"%1m ago"_s.arg(seconds / 60) : u"%1h ago"_s.arg(seconds / 3600);
}
