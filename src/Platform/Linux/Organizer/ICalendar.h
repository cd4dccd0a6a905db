#pragma once

#include "Platform/Facilities/Calendar.h"

/// The text form of calendars. Times without a zone are local ones.
namespace ICalendar {

/// Around events and time zones.
QByteArray document(const QByteArray &components);
bool isDocument(const QByteArray &text);

/// Those that overlap the span, without their `calendarId`. The title says which of them the user has declined.
Calendar::Events events(const QByteArray &document, const QDateTime &from, const QDateTime &to,
                        const QStringList &userAddresses = {});
Result<QByteArray, CalendarError> component(const CalendarEvent &event, const QDateTime &now);

} // namespace ICalendar
