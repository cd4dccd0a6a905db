#include "Quota/QuotaDates.h"

#include "Platform/Expression.h"

std::optional<QDateTime> QuotaDates::parse(const QString &text)
{
    // Qt alone would take a date without a time, or a time without a zone, for local time.
    static const Expression shape(uR"(\A(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d)(\.\d+)?(Z|[+-]\d\d:\d\d)\z)");
    const auto parts = shape->match(text);
    const QDateTime time = QDateTime::fromString(parts.captured(1) + parts.captured(3), Qt::ISODate);
    if (!time.isValid())
        return std::nullopt;
    return time.toUTC().addMSecs(qRound(parts.captured(2).toDouble() * 1000));
}

std::optional<QDateTime> QuotaDates::fromUnixSeconds(std::optional<double> seconds)
{
    if (!seconds || std::abs(*seconds) > 1e12) // no time that can be counted in milliseconds
        return std::nullopt;
    return QDateTime::fromMSecsSinceEpoch(qint64(*seconds * 1000), Qt::UTC);
}
