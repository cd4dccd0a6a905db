#pragma once

#include "Platform/Facilities/Calendar.h"

/// The text form of calendars. Times without a zone are local ones.
namespace ICalendar {

/// A whole document from the texts of events and time zones.
QByteArray document(const QByteArray &components);
bool isDocument(const QByteArray &text);

/// The events that overlap the span, without their `calendarId`. The title of a declined one says so.
Calendar::Events events(const QByteArray &document, const QDateTime &from, const QDateTime &to,
                        const QStringList &userAddresses = {});
/// The text of one event.
Result<QByteArray, CalendarError> component(const CalendarEvent &event, const QDateTime &now);

} // namespace ICalendar
