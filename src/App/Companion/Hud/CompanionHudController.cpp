/*
 * Ties the floating head to the rest of the app and derives what its windows show. `attach`
 * connects the sources of change and `shutdown` cuts them off again. Both end in
 * `refreshVisibility`, which decides whether the head is allowed, stops its activity if not, and
 * passes on to `publishDerivedState`. That method computes the published flags afresh from the
 * dock, chat mode, motion and pointer, so code that changes one of these must call it afterwards.
 */
#include "App/Companion/Hud/CompanionHudController.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Island/FullScreen.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "Dictation/DictationController.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Settings/CompanionSettings.h"

using Hud = CompanionHudController;

// During a talk review `draft` holds the dictated text, so what is kept is the text typed before
// it.
CompanionHudController::CompanionHudController(AppState &app, QObject *parent)
    : QObject(parent),
      m_app(app),
      m_keptDraft(BrillhavenSettings::hudDraft, [this] { return m_talkReview ? m_typedBeforeReview : draft(); })
{
    writeHeadSize(BrillhavenSettings::hudHeadDiameter());
    // Restored before the connection below exists, so that loading the draft doesn't cause another
    // save.
    setDraft(m_keptDraft.stored());
    connect(this, &Hud::draftChanged, &m_keptDraft, &KeptDraft::storeSoon);
}

CompanionHudController::~CompanionHudController()
{
    // Comes before the save: it puts the typed text back into the draft, with any corrected words,
    // and gives whoever awaits the review its answer.
    dismissPendingTalkReview();
    m_keptDraft.storeNow();
}

Clock &CompanionHudController::clock()
{
    return *Platform::current().clock;
}

CompanionViews &CompanionHudController::views() const
{
    return m_app.companion()->views();
}

void CompanionHudController::attach()
{
    // Attaching again replaces the old context, whose destruction ends the earlier connections, so
    // none is doubled.
    m_attachment = std::make_unique<QObject>();
    const QObject *context = m_attachment.get();
    const auto fitBubble = [this] { syncBubbleSizeForContent(); };
    connect(m_app.chat(), &ChatState::orchestratorChatChanged, context, fitBubble);
    connect(m_app.chat(), &ChatState::isChatBusyChanged, context, fitBubble);
    connect(this, &Hud::underlayContextChanged, context, fitBubble);
    connect(Platform::current().screens.get(), &Screens::changed, context, [this] {
        // A flight still under way would carry on towards a place worked out for the old screens.
        cancelFlight();
        restoreHeadOrigin();
    });
    connect(Platform::current().windows.get(), &Windows::fullScreenChanged, context, [this] {
        m_isOverFilm = fullScreenAt(screenForHead()) == FullScreen::Film;
        publishDerivedState();
    });
    connect(&OnboardingCoordinator::shared(), &OnboardingCoordinator::finished, context,
            [this] { refreshVisibility(); });
    connect(&OnboardingCoordinator::shared(), &OnboardingCoordinator::changed, context, [this] {
        // Setup may report many changes; a refresh is needed only if the answer differs from what
        // is shown.
        if (isAllowed() != isHeadVisible())
            refreshVisibility();
    });
    DictationController::shared().setHud(this);

    // The size comes before the origin, because the home place is worked out from it. Visibility
    // comes last, so the head appears where it belongs.
    writeHeadSize(BrillhavenSettings::hudHeadDiameter());
    m_app.companion()->setHudHeadDiameter(headSize());
    restoreHeadOrigin();
    refreshVisibility();
}

void CompanionHudController::shutdown()
{
    if (!m_attachment)
        return;
    // Ends the connections and also makes `isAllowed` false, which is why the refresh below hides
    // the head.
    m_attachment.reset();
    DictationController::shared().setHud(nullptr);
    m_dock.isDocked = false;
    refreshVisibility();
    views().forceReleaseHUD();
}

/// Not during the first-run setup, unless its drill needs the head or the user has switched the head on.
bool CompanionHudController::isAllowed() const
{
    const OnboardingCoordinator &setup = OnboardingCoordinator::shared();
    return m_attachment && BrillhavenSettings::showFloatingVessa()
        && (!setup.needsOnboarding() || setup.isPutOff() || setup.isTalkConfirmDrillActive()
            || BrillhavenSettings::floatingHUDExplicitlyEnabled());
}

void CompanionHudController::refreshVisibility()
{
    m_dock.isHidden = !isAllowed();
    if (m_dock.isHidden) {
        m_pointerNearHead = false;
        stopInteractionWork();
        cancelFlight();
        // Also dismisses a pending talk review, which nobody could answer in a hidden bubble.
        collapse();
    }
    // Must precede publishing, since `ignoresMouse` depends on whether the monitor is connected.
    updateProximityMonitor();
    publishDerivedState();
    views().refreshLookTracker();
}

void CompanionHudController::stopInteractionWork()
{
    for (DelayedWork *work :
         {&m_hoverExpandTask, &m_leaveCollapseTask, &m_secondPassTask, &m_swipeEndTask, &m_pendingUnderlayRefreshTask})
        work->cancel();
    m_swipe.reset();
    if (m_motion.isHeld())
        m_motion.state = HudMotion::Idle;
    publishDerivedState();
}

void CompanionHudController::publishDerivedState()
{
    const auto publish = [this](auto read, auto write, bool value) {
        if ((this->*read)() != value)
            (this->*write)(value);
    };
    using enum CompanionFlightPhase;
    const HudMotion motion = m_motion.state;
    // A hop counts before the dock: while hopping the phase is FlyingHome even if `isDocked` is
    // set.
    const CompanionFlightPhase phase = motion == HudMotion::Hopping ? FlyingHome : m_dock.isDocked ? Docked : Home;
    if (std::exchange(m_flightPhase, phase) != phase)
        Q_EMIT flightPhaseChanged();

    // The order matters: `faceAnimates`, `ignoresMouse` and `isHeadVisible` read flags published
    // before them in the same pass.
    publish(&Hud::isExpanded, &Hud::writeIsExpanded, m_chatMode != HudChatMode::Collapsed);
    publish(&Hud::whisperFieldFocused, &Hud::writeWhisperFieldFocused, m_chatMode == HudChatMode::ExpandedFocused);
    publish(&Hud::isDragging, &Hud::writeIsDragging, motion == HudMotion::Dragging);
    publish(&Hud::showsFace, &Hud::writeShowsFace,
            !m_dock.isHidden && phase != Docked && BrillhavenSettings::showCompanionPortrait());
    publish(&Hud::faceAnimates, &Hud::writeFaceAnimates, showsFace() && !isDragging() && !m_motion.isFlying());
    // Only with the monitor connected, which notices the pointer coming near; without it a head
    // that ignores the mouse would not learn when to stop.
    publish(&Hud::ignoresMouse, &Hud::writeIgnoresMouse,
            !isExpanded() && !m_pointerNearHead && m_clickThroughProximityMonitor
                && (motion == HudMotion::Idle || motion == HudMotion::Hopping));
    // An open bubble keeps the head visible even over a film.
    publish(&Hud::isHeadVisible, &Hud::writeIsHeadVisible, !m_dock.isHidden && (isExpanded() || !m_isOverFilm));
}

#include "moc_CompanionHudController.cpp"
