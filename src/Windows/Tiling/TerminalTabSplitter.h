#pragma once

#include "Windows/Tiling/TerminalArrangeReport.h"

class Processes;
class Windows;

/// Moves each tab into a window of its own, in those running terminal programs that can be told to. Never on the main
/// thread.
namespace TerminalTabSplitter {

/// None if no window has several tabs.
std::optional<TerminalArrangeReport::DetachSummary> detachTabsToWindows(Windows &windows, const Processes &processes);

} // namespace TerminalTabSplitter
