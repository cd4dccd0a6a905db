#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>

#include <optional>

namespace MacProductivityService {

/// As a brain has written it. An empty text stands for none.
struct EventRequest
{
    QString title, start, end, calendarName, location, notes;
    bool allDay = false;
};

[[nodiscard]] QCoro::Task<MacActionResult> calendarListCalendars();
/// Whether the calendar program may open too. When the question comes from a phone, nobody may sit at the screen.
enum class Reveal { No, Yes };
[[nodiscard]] QCoro::Task<MacActionResult> calendarListEvents(int days, std::optional<QString> calendarFilter,
                                                              int limit, Reveal reveal);
[[nodiscard]] QCoro::Task<MacActionResult> calendarCreate(EventRequest request);
/// None if there is no calendar program.
[[nodiscard]] QCoro::Task<std::optional<MacActionResult>> revealCalendarApp();

} // namespace MacProductivityService
