#pragma once

#include "Platform/Facilities/Calendar.h"

/// Evolution Data Server on the session bus, which starts it. Everything here waits.
namespace CalendarServer {

/// None if it is not installed.
std::optional<Calendar::Calendars> calendars();
/// Those of his accounts, by which he is invited.
QStringList userAddresses();
bool isWritable(const QString &calendarId);
/// All its events with their time zones: asked for a span of time, it would lose moved occurrences.
Result<QByteArray, CalendarError> document(const QString &calendarId);
Calendar::EventId create(const QString &calendarId, const QByteArray &component);

} // namespace CalendarServer
