#pragma once

#include "Agent/Tools/ToolTable.h"

/// The tools for notes and calendar.
namespace OrganizerTools {

QCoro::Task<MacActionResult> createNote(const ToolTable::Use &use);
QCoro::Task<MacActionResult> searchNotes(const ToolTable::Use &use);
QCoro::Task<MacActionResult> openNote(const ToolTable::Use &use);

QCoro::Task<MacActionResult> listCalendars(const ToolTable::Use &use);
QCoro::Task<MacActionResult> listEvents(const ToolTable::Use &use);
QCoro::Task<MacActionResult> createEvent(const ToolTable::Use &use);
QCoro::Task<MacActionResult> openCalendar(const ToolTable::Use &use);

} // namespace OrganizerTools
