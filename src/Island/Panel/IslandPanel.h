#pragma once

#include "Platform/Facilities/Frame.h"

#include <optional>

/// What the state asks of the island's window. These are the answers while there is no window.
class IslandPanel
{
public:
    enum class Animated { No, Yes };

    virtual ~IslandPanel() = default;

    /// Fits the window's frame to the island's surface and content.
    virtual void syncFrameToCurrentSurface(Animated) {}
    /// Hides the panel while the setup sends the user to the system's settings, and shows it again. On Linux
    /// nobody is sent there.
    virtual void raiseSystemSettingsForWizard() {}
    virtual void restoreWizardPanelIfNeeded() {}

    /// The panel as last placed, and the part of it where the island is drawn. Both have no size before the first time.
    virtual Frame sharedPanelFrame() const { return {}; }
    virtual Frame sharedVisualIslandFrame() const { return {}; }
    /// Whether the pointer is over an open popover or menu, which may reach beyond the island.
    virtual bool isOverPopover(QPointF) const { return false; }
    /// Whether the pointer is in the window, by its own enter and leave events: some desktops don't tell where the
    /// pointer is.
    virtual bool hasPointer() const { return false; }
    /// Whether one of the window's text fields has the keys.
    virtual bool isWriting() const { return false; }
    /// Whether the collapsed island is only a thin strip above other programs' windows.
    virtual bool isStrip() const { return false; }
};
