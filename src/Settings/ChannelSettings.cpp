/*
 * Keeps a time as a double of seconds, to the millisecond: 1500 ms is stored as 1.5 and read back
 * as 1500 ms in UTC.
 */
#include "Settings/ChannelSettings.h"

QDateTime BrillhavenSettings::DeadlineSetting::operator()() const
{
    constexpr double farthest = 1e12; // its milliseconds still fit a whole number
    const double seconds = NumberSetting{key, 0, -farthest, farthest}();
    return QDateTime::fromMSecsSinceEpoch(qRound64(seconds * 1000), Qt::UTC);
}

void BrillhavenSettings::DeadlineSetting::set(const std::optional<QDateTime> &time) const
{
    if (time)
        persist(double(time->toMSecsSinceEpoch()) / 1000, key);
    else
        persist(std::nullopt, key);
}
