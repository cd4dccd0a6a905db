/*
 * Looks for a process whose terminal was last touched after the given time, and which is not known
 * to be elsewhere than in this window.
 */
#include "Sessions/Terminals/TerminalTabs.h"

#include "Platform/Facilities/Processes.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"

bool TerminalTabs::hasTypedSince(const DesktopWindow &window, const QDateTime &time)
{
    const Platform &platform = Platform::current();
    return std::ranges::any_of(platform.processes->all(), [&](int pid) {
        return platform.terminals->untouchedSince({pid}) > time
            && platform.terminals->placeIn(window, {pid}) != TerminalPlace::Elsewhere;
    });
}
