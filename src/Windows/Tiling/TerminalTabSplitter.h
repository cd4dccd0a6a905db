#pragma once

#include "Windows/Tiling/TerminalArrangeReport.h"

class Processes;
class Windows;

/// Makes windows of the tabs of those terminals that can be asked to. It starts none. Never on the main thread.
namespace TerminalTabSplitter {

/// None if no window has several tabs.
std::optional<TerminalArrangeReport::DetachSummary> detachTabsToWindows(Windows &windows, const Processes &processes);

} // namespace TerminalTabSplitter
