#pragma once

#include "Platform/Facilities/Calendar.h"

/// Evolution Data Server, which the session bus starts. Everything here waits.
namespace CalendarServer {

/// None if the server is not installed.
std::optional<Calendar::Calendars> calendars();
/// The addresses of the user's accounts, to which invitations come.
QStringList userAddresses();
bool isWritable(const QString &calendarId);
/// All events of a calendar with their time zones. Asked for a span of time, the server would leave out moved
/// occurrences.
Result<QByteArray, CalendarError> document(const QString &calendarId);
Calendar::EventId create(const QString &calendarId, const QByteArray &component);

} // namespace CalendarServer
