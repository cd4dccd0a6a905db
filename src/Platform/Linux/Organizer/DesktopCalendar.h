#pragma once

#include "Platform/Facilities/Calendar.h"

#include <mutex>

class Platform;

/// The calendars of the desktop's calendar server. Where there is none: one calendar, in a file of Brillhaven.
class DesktopCalendar : public Calendar
{
public:
    explicit DesktopCalendar(Platform &platform) : m_platform(platform) {}

    static CalendarInfo ownCalendar();

    Calendars calendars() const override;
    bool isWritable(const QString &calendarId) const override;
    Events events(const QString &calendarId, const QDateTime &from, const QDateTime &to) const override;
    EventId save(const CalendarEvent &event) override;
    QString show(const CalendarEvent &event) override;
    bool open() override;

private:
    QString ownFile() const;
    Result<QByteArray, CalendarError> ownDocument() const;
    std::optional<CalendarError> addToOwnFile(const QByteArray &component);

    Platform &m_platform;
    std::mutex m_writing;
};
