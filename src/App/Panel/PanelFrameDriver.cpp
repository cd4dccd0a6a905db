/*
 * Moves the panel to the frame that IslandSizing asks for, at once or in timed steps. Requests
 * pass through m_framePolicy, which decides whether one is applied, queued or needless; start()
 * then either finishes directly or lets step() reschedule itself until the time is up. Both ways
 * end in finish(), which snaps to the exact target and takes up a follow-up request if there is
 * one. The shared frames hold the place where the panel is to rest, while m_frame holds where it
 * is now.
 */
#include "App/Panel/PanelFrameDriver.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Panel/IslandSizing.h"
#include "Island/IslandGeometry.h"
#include "Island/Panel/PanelFrameMotion.h"
#include "Island/ScreenDetector.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/ReducedMotion.h"

#include <cmath>

using namespace std::chrono_literals;
using Action = PanelFrameApplyPolicy::Action;

/// A little less than a frame of a 120 Hz display.
constexpr auto timeBetweenSteps = 8ms;

void PanelFrameDriver::applyFrameIfNeeded(Animated animated)
{
    const IslandSizing sizing(m_app);
    // Kept before the target is worked out, because the sizing reads the kept height as a lower
    // limit for the feed.
    if (isExpanded())
        m_app.island()->keepFeedHeight(sizing.expandedFeedHeight(IslandGeometry::islandWidth(screen())));
    const Frame target = sizing.targetFrame(screen());
    const bool moves = animated == Animated::Yes && !ReducedMotion::shared().isOn();
    const Action action = m_framePolicy.request({.target = target, .animated = moves, .expanded = isExpanded()});
    switch (action.kind) {
    case Action::Queued: return;
    case Action::ApplyTarget: return start({m_frame.height, target, isExpanded(), action, m_clock.elapsed()});
    case Action::Unchanged:
        // The policy may see no change although the panel stands elsewhere, so the real frame is
        // compared too. If it is already in place, no snap will follow, and the expansion's
        // measurement is ended here.
        if (!PanelFrameApplyPolicy::framesEqual(m_frame, target))
            snapPanel(target);
        else if (isExpanded())
            PerfJourney::end(PerfJourney::ID::IslandExpand);
    }
}

void PanelFrameDriver::syncFrameToCurrentSurface(Animated animated)
{
    // A motion towards an outdated target is dropped first, so that the new request does not have
    // to wait for it.
    if (m_framePolicy.isApplying()
        && !PanelFrameApplyPolicy::framesEqual(IslandSizing(m_app).targetFrame(screen()), m_framePolicy.lastApplied()))
        supersedeFrameApply();
    applyFrameIfNeeded(animated);
}

void PanelFrameDriver::supersedeFrameApply()
{
    // The two belong together: the policy forgets the running motion, and the cancelled task takes
    // no further step.
    m_framePolicy.supersede();
    m_frameAnimationTask.cancel();
}

void PanelFrameDriver::start(const Motion &motion)
{
    // Differences under half a unit are not worth a motion. Leaving on a zero duration also keeps
    // step() from dividing by zero. This way out emits no motionFinished.
    if (motion.action.duration == 0ms || std::abs(motion.fromHeight - motion.target.height) < 0.5)
        return finish(motion);

    m_sharedPanelFrame = motion.target;
    // Start before the views are told: one of them may ask for another frame at once, which must cancel this motion.
    m_frameAnimationTask.start(m_clock, 0ms, [this, motion] { step(motion); });
    const double revealed = m_presentation.revealHeight(motion.fromHeight, collapsedHeight());
    // While the island collapses, the views stay in their expanded form until snapPanel presents
    // the final state.
    m_presentation.present({.expanded = motion.expanded || m_presentation.expanded(),
                            .isAnimating = true,
                            .from = {motion.fromHeight, revealed},
                            .to = heightsAtRest(motion.target.height)});
}

/// The height follows from the time that has passed, so the motion keeps its speed when a step comes late.
void PanelFrameDriver::step(const Motion &motion)
{
    // After 60 ms of a 240 ms motion this is 0.25, which the timing curve then bends.
    const double linear = double((m_clock.elapsed() - motion.begunAt).count()) / double(motion.action.duration.count());
    if (linear >= 1) {
        finish(motion);
        Q_EMIT motionFinished();
        return;
    }
    // Scheduled before the frame is set, so a listener to frameChanged that supersedes the motion
    // cancels this step too.
    m_frameAnimationTask.start(m_clock, timeBetweenSteps, [this, motion] { step(motion); });

    using enum PanelFrameMotion::Timing;
    const double progress = PanelFrameMotion::unitProgress(linear, motion.expanded ? EaseInOut : EaseOut);
    const double height = std::lerp(motion.fromHeight, motion.target.height, progress);
    // The maxY edge stays fixed and the opposite one moves: with maxY at 900, a height of 200 puts
    // y at 700.
    setFrame({motion.target.x, motion.target.maxY() - height, motion.target.width, height});
}

void PanelFrameDriver::finish(const Motion &motion)
{
    snapPanel(motion.target);
    // The follow-up passes on only whether to animate; its target is worked out anew from the
    // present state.
    if (const auto followUp = m_framePolicy.complete(motion.action.generation))
        applyFrameIfNeeded(followUp->animated ? Animated::Yes : Animated::No);
}

void PanelFrameDriver::snapPanel(const Frame &target)
{
    const NotchMetrics notch = NotchMetrics::of(screen());
    const double glowBleed = IslandSizing(m_app).collapsedMetrics(notch).glowBleed;
    // The shared frames are set before the signals go out, so listeners read the final values.
    m_sharedPanelFrame = target;
    m_sharedVisualIslandFrame = isExpanded() ? IslandGeometry::expandedVisualFrame(target, notch.width)
                                             : IslandGeometry::collapsedVisualFrame(target, notch.width, glowBleed);
    setFrame(target);
    const auto heights = heightsAtRest(target.height);
    m_presentation.present({.expanded = isExpanded(), .from = heights, .to = heights});
    if (isExpanded())
        PerfJourney::end(PerfJourney::ID::IslandExpand);
    Q_EMIT snapped();
}

void PanelFrameDriver::setFrame(const Frame &frame)
{
    // The new frame is stored before the signal, and an equal one emits nothing.
    if (std::exchange(m_frame, frame) != frame)
        Q_EMIT frameChanged();
}

IslandPanelPresentation::Heights PanelFrameDriver::heightsAtRest(double panelHeight) const
{
    if (!isExpanded())
        return {panelHeight, collapsedHeight()};
    return {panelHeight, IslandGeometry::expandedContentHeight(panelHeight, NotchMetrics::of(screen()).height)};
}

double PanelFrameDriver::collapsedHeight() const
{
    return IslandSizing(m_app).collapsedMetrics(NotchMetrics::of(screen())).contentHeight;
}

Screen PanelFrameDriver::screen() const
{
    return ScreenDetector::preferredScreen(m_screens);
}

bool PanelFrameDriver::isExpanded() const
{
    return m_app.island()->isExpanded();
}

#include "moc_PanelFrameDriver.cpp"
