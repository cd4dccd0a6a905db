#pragma once

#include "Agent/Tools/ToolArguments.h"

/// The tools for timers and reminders.
namespace ScheduleTools {

QString setTimer(const ToolArguments &args);
QString setReminder(const ToolArguments &args);
QString list();
QString cancel(const ToolArguments &args);

} // namespace ScheduleTools
