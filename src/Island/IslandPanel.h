#pragma once

#include "Platform/Frame.h"

/// What the state asks of the island's window. These are the answers while there is none.
class IslandPanel
{
public:
    enum class Animated { No, Yes };

    virtual ~IslandPanel() = default;

    /// Fits the frame to the surface and to what it shows.
    virtual void syncFrameToCurrentSurface(Animated) {}
    /// Shows the panel again if the setup has hidden it for a visit to the system's settings.
    virtual void restoreWizardPanelIfNeeded() {}

    /// The panel as last placed, and the part of it that is seen as the island. Of no size before the first time.
    virtual Frame sharedPanelFrame() const { return {}; }
    virtual Frame sharedVisualIslandFrame() const { return {}; }
};
