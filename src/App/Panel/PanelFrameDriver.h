#pragma once

#include "Island/Panel/IslandPanel.h"
#include "Island/Panel/IslandPanelPresentation.h"
#include "Island/Panel/PanelFrameApplyPolicy.h"
#include "Platform/DelayedWork.h"
#include "Platform/Facilities/Screens.h"

class AppState;

/// Brings the panel to the frame that the state asks for, at once or in a motion, and keeps the presentation in step.
class PanelFrameDriver : public QObject
{
    Q_OBJECT

public:
    using Animated = IslandPanel::Animated;

    PanelFrameDriver(const AppState &app, const Screens &screens, Clock &clock)
        : m_app(app), m_screens(screens), m_clock(clock)
    {
    }

    IslandPanelPresentation &presentation() { return m_presentation; }
    /// Where the panel is at this moment.
    const Frame &frame() const { return m_frame; }
    /// Where it is going.
    const Frame &sharedPanelFrame() const { return m_sharedPanelFrame; }
    /// The island as it last came to rest.
    const Frame &sharedVisualIslandFrame() const { return m_sharedVisualIslandFrame; }
    /// How high the island is while it is collapsed.
    double collapsedHeight() const;

    /// If a motion is under way, the new frame follows after it.
    void applyFrameIfNeeded(Animated animated);
    /// Breaks off a motion to another frame, and goes to the new one at once.
    void syncFrameToCurrentSurface(Animated animated);
    /// Breaks off the motion. The panel stays where it is.
    void supersedeFrameApply();

Q_SIGNALS:
    void frameChanged();
    void snapped();
    void motionFinished();

private:
    struct Motion
    {
        double fromHeight;
        Frame target;
        bool expanded;
        PanelFrameApplyPolicy::Action action;
        Clock::Duration begunAt;
    };

    void start(const Motion &motion);
    void step(const Motion &motion);
    void finish(const Motion &motion);
    void snapPanel(const Frame &target);
    void setFrame(const Frame &frame);
    IslandPanelPresentation::Heights heightsAtRest(double panelHeight) const;
    Screen screen() const;
    bool isExpanded() const;

    const AppState &m_app;
    const Screens &m_screens;
    Clock &m_clock;
    IslandPanelPresentation m_presentation;
    PanelFrameApplyPolicy m_framePolicy;
    DelayedWork m_frameAnimationTask;
    Frame m_frame, m_sharedPanelFrame, m_sharedVisualIslandFrame;
};
