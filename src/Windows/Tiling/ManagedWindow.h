#pragma once

#include "Platform/Facilities/Windows.h"

class Processes;

/// A window of a terminal program, on this workspace and not minimised.
struct ManagedWindow
{
    enum class Tabs { None, Detachable, Fixed };

    DesktopWindow window;
    QString appName;
    Tabs tabs = Tabs::None;
    bool isKnownTerminal = true; ///< false if only its name looks like a terminal's

    /// None if it belongs to another program. Looks at the disk.
    static std::optional<ManagedWindow> of(const DesktopWindow &window, const Processes &processes);
    static QList<ManagedWindow> all(const Windows &windows, const Processes &processes);
};
