#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Result.h"

#include <QCoroTask>
#include <QJsonObject>

#include <optional>

namespace MacProductivityService {

/// As a brain has written it. An empty text stands for none.
struct EventRequest
{
    QString title, start, end, calendarName, location, notes;
    bool allDay = false;
    QString rule = {}; ///< how it repeats, as iCalendar writes it
};

[[nodiscard]] QCoro::Task<MacActionResult> calendarListCalendars();
/// Whether the calendar program may open too. When the question comes from a phone, nobody may sit at the screen.
enum class Reveal { No, Yes };
[[nodiscard]] QCoro::Task<MacActionResult> calendarListEvents(int days, std::optional<QString> calendarFilter,
                                                              int limit, Reveal reveal);
[[nodiscard]] QCoro::Task<MacActionResult> calendarCreate(EventRequest request);
/// Takes the arguments of its tool. An event that repeats or has guests is left to the calendar program, which opens.
[[nodiscard]] QCoro::Task<MacActionResult> calendarChange(QJsonObject args);
/// What a yes to that would do: the question in the first line, the old and the new time below. Or why it can't be done.
[[nodiscard]] QCoro::Task<Result<QString, MacActionResult>> calendarChangeQuestion(QJsonObject args);
/// None if there is no calendar program.
[[nodiscard]] QCoro::Task<std::optional<MacActionResult>> revealCalendarApp();

} // namespace MacProductivityService
