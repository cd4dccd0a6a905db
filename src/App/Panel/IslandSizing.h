#pragma once

#include "Island/IslandExpandedTopChrome.h"
#include "Island/Panel/PanelHeightPolicy.h"

class AppState;

/// How much room everything takes in the island. The panel's height and the views' layout both follow it.
class IslandSizing
{
public:
    explicit IslandSizing(const AppState &app) : m_app(app) {}

    /// The user or the assistant speaks, or the assistant or an agent works.
    bool isVoiceActive() const;
    /// From the press of the talk key to the end of the answer, and while the user dictates.
    bool isTalking() const;
    PanelHeightPolicy::CollapsedMetrics collapsedMetrics(NotchMetrics notch) const;

    bool isComposerOpen() const;
    double footerLineHeight() const;
    double expandedFeedHeight(double islandWidth) const;
    PanelHeightPolicy::Content content(double islandWidth) const;

    /// The frame of the open or the collapsed panel, whichever the island is now.
    Frame targetFrame(const Screen &screen) const;

private:
    double expandedSideColumnHeight() const;
    double footerHeight(const PanelHeightPolicy::Content &content) const;
    IslandExpandedTopChrome::Inputs expandedTopChrome() const;
    double sessionsContentFloor() const;
    bool chatFeedIsBusy() const;

    const AppState &m_app;
};
