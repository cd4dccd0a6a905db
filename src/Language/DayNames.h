#pragma once

#include <QString>

/// The numbers of English names, which are in lower case and may be shortened.
namespace DayNames {

inline int month(const QString &name)
{
    return int(QStringLiteral("jan feb mar apr may jun jul aug sep oct nov dec").indexOf(name.left(3)) / 4 + 1);
}

/// As `QDate::dayOfWeek` counts.
inline int weekday(const QString &name)
{
    return int(QStringLiteral("mon tue wed thu fri sat sun").indexOf(name.left(3)) / 4 + 1);
}

} // namespace DayNames
