/*
 * Builds the menu title, such as "Press to Type: F5 (off)" for a disabled F5.
 */
#pragma once

#include <QString>

namespace PressToTypeCopy {

inline QString menuTitle(const QString &key, bool isEnabled)
{
    return QStringLiteral("Press to Type: %1%2").arg(key, QLatin1StringView(isEnabled ? "" : " (off)"));
}

} // namespace PressToTypeCopy
