#pragma once

#include "Platform/Result.h"

#include <QDateTime>
#include <QList>

#include <optional>

struct CalendarInfo
{
    QString id;
    QString title;
    QString account; ///< empty if it has none
    QString accountKind; ///< "Local", "CalDAV", "Google", "Exchange", "Subscribed", "Birthdays"; empty for any other
    bool isDefault = false;
    QString gap; ///< a sentence for whoever takes its events for all that the user has
};

struct CalendarEvent
{
    QString id;
    QString calendarId;
    QString title;
    QString location;
    QString notes;
    QDateTime start;
    QDateTime end; ///< the first moment after it
    bool isAllDay = false;
};

struct CalendarError
{
    QString sentence;
    bool isUnsure = false; ///< what was asked for may have been done, or be done yet
};

/// The user's calendars. Everything here waits: never on the main thread.
class Calendar
{
public:
    using Calendars = Result<QList<CalendarInfo>, CalendarError>;
    using Events = Result<QList<CalendarEvent>, CalendarError>;
    using EventId = Result<QString, CalendarError>;

    virtual ~Calendar() = default;

    virtual Calendars calendars() const { return QList<CalendarInfo>(); }
    virtual bool isWritable(const QString & /*calendarId*/) const { return false; }
    /// The events that overlap the span, in any order; a repeating one once for each time.
    virtual Events events(const QString & /*calendarId*/, const QDateTime & /*from*/, const QDateTime & /*to*/) const
    {
        return QList<CalendarEvent>();
    }
    /// Adds a new event to its calendar.
    virtual EventId save(const CalendarEvent &) { return CalendarError{QStringLiteral("There is no calendar.")}; }
    /// Brings up a program that shows the event's calendar, at its day, and tells its name. Empty if there is none.
    virtual QString show(const CalendarEvent &) { return {}; }
    /// Brings up the user's calendar program, which may show other calendars than these. False if there is none.
    virtual bool open() { return false; }
};
