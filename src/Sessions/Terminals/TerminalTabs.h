#pragma once

#include "Platform/Facilities/Windows.h"

class QDateTime;

/// A window doesn't tell which of its tabs it shows: most likely the one that the user has typed into last.
namespace TerminalTabs {

/// Whether he has typed into any tab of the window since then. Asks all processes: not for the main thread.
bool hasTypedSince(const DesktopWindow &window, const QDateTime &time);

} // namespace TerminalTabs
