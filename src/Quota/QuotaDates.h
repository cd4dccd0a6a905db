#pragma once

#include <QDateTime>

#include <optional>

namespace QuotaDates {

/// A date with time of day and zone, such as "2025-06-01T12:00:00.123456789+02:00", to the nearest millisecond.
std::optional<QDateTime> parse(const QString &text);
std::optional<QDateTime> fromUnixSeconds(std::optional<double> seconds);

} // namespace QuotaDates
