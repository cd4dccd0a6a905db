#pragma once

#include "Agent/Tools/ToolTable.h"

/// The tools for notes and calendar.
namespace OrganizerTools {

QCoro::Task<QString> createNote(const ToolTable::Use &use);
QCoro::Task<QString> searchNotes(const ToolTable::Use &use);
QCoro::Task<QString> openNote(const ToolTable::Use &use);

QCoro::Task<QString> listCalendars(const ToolTable::Use &use);
QCoro::Task<QString> listEvents(const ToolTable::Use &use);
QCoro::Task<QString> createEvent(const ToolTable::Use &use);
QCoro::Task<QString> openCalendar(const ToolTable::Use &use);

} // namespace OrganizerTools
