#pragma once

#include <QCoroTask>
#include <QString>

#include <optional>

/// Each action answers with its tool line.
namespace MacProductivityService {

/// As a brain has written it. An empty text stands for none.
struct EventRequest
{
    QString title, start, end, calendarName, location, notes;
    bool allDay = false;
};

[[nodiscard]] QCoro::Task<QString> calendarListCalendars();
[[nodiscard]] QCoro::Task<QString> calendarListEvents(int days, std::optional<QString> calendarFilter, int limit);
[[nodiscard]] QCoro::Task<QString> calendarCreate(EventRequest request);
/// None if there is no calendar program.
[[nodiscard]] QCoro::Task<std::optional<QString>> revealCalendarApp();

} // namespace MacProductivityService
