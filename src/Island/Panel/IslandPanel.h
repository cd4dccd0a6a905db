#pragma once

#include "Platform/Facilities/Frame.h"

#include <optional>

/// What the state asks of the island's window. These are the answers while there is none.
class IslandPanel
{
public:
    enum class Animated { No, Yes };

    virtual ~IslandPanel() = default;

    /// Fits the frame to the surface and to what it shows.
    virtual void syncFrameToCurrentSurface(Animated) {}
    /// Hides the panel while the setup sends the user to the system's settings, and shows it again.
    virtual void raiseSystemSettingsForWizard() {}
    virtual void restoreWizardPanelIfNeeded() {}

    /// The panel as last placed, and the part of it that is seen as the island. Of no size before the first time.
    virtual Frame sharedPanelFrame() const { return {}; }
    virtual Frame sharedVisualIslandFrame() const { return {}; }
    /// An open popover or menu may reach beyond the island.
    virtual bool isOverPopover(QPointF) const { return false; }
    /// By the window's own notices of enter and leave, for desktops that don't tell where the pointer is.
    virtual bool hasPointer() const { return false; }
    /// One of its text fields has the keys.
    virtual bool isWriting() const { return false; }
};
