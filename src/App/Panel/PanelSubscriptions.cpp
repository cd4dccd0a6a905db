/*
 * Refits the panel when watched state changes, and tells the companion's views and the dictation
 * overlay when the island opens or closes. The constructor makes the connections, and from then on
 * a signal leads by way of `later()` to a reaction that reads the state afresh and calls the frame
 * driver. Opening and closing have reactions of their own, since there the order of frame,
 * companion and dictation matters. Other changes share a few refits, which differ in whether they
 * move the panel in a motion and in how many turns they wait.
 */
#include "App/Panel/PanelSubscriptions.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Panel/IslandSizing.h"
#include "App/Panel/PanelFrameDriver.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;
using Animated = IslandPanel::Animated;

/// The companion's flight starts a little later, so as not to hold up the first frame of the opening island.
constexpr auto companionDelay = 20ms;

/// Published members report every write. This reacts only if the value of `read` has changed.
template<typename Topic, typename Read>
void PanelSubscriptions::onChange(Topic *topic, void (Topic::*written)(), Read read, const Reaction &reaction)
{
    // Each connection keeps its own last value, read once here, so the state at connection time
    // causes no reaction. Writing true twice over false gives one reaction. True and then false
    // within one turn gives two, and both run after the second write, so a reaction must ask for
    // the state and not assume which change queued it.
    connect(topic, written, this, [this, topic, read, reaction, known = std::invoke(read, *topic)]() mutable {
        const auto value = std::invoke(read, *topic);
        if (std::exchange(known, value) != value)
            later(reaction);
    });
}

void PanelSubscriptions::later(const Reaction &reaction)
{
    // With `this` as the context, as in the connections above. The empty delay only moves the
    // reaction out of the code that emitted the signal.
    m_clock.after({}, this, reaction);
}

PanelSubscriptions::PanelSubscriptions(AppState &app, PanelFrameDriver &driver, Clock &clock)
    : m_app(app), m_driver(driver), m_clock(clock)
{
    IslandState *island = app.island();
    // Asks at the time of the reaction, not of the signal: if the island has opened and closed
    // within one turn, both reactions find it closed and run `didCollapse()`.
    onChange(island, &IslandState::surfaceChanged, &IslandState::surface,
             [this, island] { island->isExpanded() ? didExpand() : didCollapse(); });
    onChange(island, &IslandState::showSettingsChanged, &IslandState::showSettings, [this] { updateAvatarFreezes(); });
    onChange(app.companion()->hud(), &CompanionHudController::isHeadVisibleChanged,
             &CompanionHudController::isHeadVisible, [this] { updateAvatarFreezes(); });
    // Connected directly, without `later()`, so the overlay hears of a snap while the driver is
    // still emitting it.
    connect(&driver, &PanelFrameDriver::snapped, this,
            [] { DictationController::shared().noteOverlayContentChanged(); });
    // `onChange` reports only what changes from here on, so dictation has to be told the present
    // state once.
    tellDictation();
    watchContent();
    watchChrome();
    watchOverlays();
}

void PanelSubscriptions::watchContent()
{
    // Later than other reactions: if the island closes with the same change, that motion begins first.
    const Reaction refit = [this] {
        // Chat is asked for its state on this second turn, so an answer that has begun in the
        // meantime makes the refit go without a motion.
        later([this] { m_driver.applyFrameIfNeeded(m_app.chat()->isChatBusy() ? Animated::No : Animated::Yes); });
    };
    // Plain signals have no first turn from `onChange`. This adds one, so that these refits also
    // come two turns after the signal and stay behind `didCollapse()`, which comes after one.
    const auto refitLater = [this, refit] { later(refit); };
    connect(m_app.sessions(), &SessionsState::visibleAgentSessionsChanged, this, refitLater);
    connect(m_app.quotas(), &QuotaState::providerQuotasChanged, this, refitLater);
    // Connected to the signal itself, so every report refits, even one that leaves the value as it
    // was.
    connect(m_app.island(), &IslandState::showSettingsChanged, this, refitLater);
    onChange(m_app.island(), &IslandState::islandPaneChanged, &IslandState::islandPane, refit);
    onChange(m_app.chat(), &ChatState::isChatBusyChanged, &ChatState::isChatBusy, refit);
    onChange(m_app.chat(), &ChatState::showChatComposerChanged, &ChatState::showChatComposer, refit);
    onChange(m_app.companion(), &CompanionState::showCompanionPortraitChanged, &CompanionState::showCompanionPortrait,
             refit);
}

void PanelSubscriptions::watchChrome()
{
    // Runs on the second turn after the change, one for `onChange` and one here, and so after an
    // opening or closing that came with it.
    const Reaction refit = [this] { later([this] { m_driver.applyFrameIfNeeded(Animated::Yes); }); };
    // These readers reduce a value to what the refit depends on. If one of three sessions changes
    // its text, the count stays 3 and nothing moves; a fourth session refits the panel. Likewise
    // one mail banner replacing another is no change, but the first to appear is.
    const auto sessionCount = [](const SessionsState &sessions) { return sessions.agentSessions().size(); };
    const auto healthCount = [](const HealthState &health) { return health.healthStripItems().size(); };
    const auto hasNoBanner = [](const MailState &mail) { return mail.emailUrgentBanner().isEmpty(); };
    const auto hasConfirm = [](const ChatState &chat) { return chat.islandConfirm().has_value(); };
    const auto hasPrompt = [](const ChatState &chat) { return chat.chatInlinePrompt().has_value(); };
    const auto hasTimer = [](const SpokenScheduleStore &timers) { return timers.nextTimer().has_value(); };
    const auto hasNoDrops = [](const IslandState &island) { return island.dropBag().items.isEmpty(); };
    onChange(m_app.sessions(), &SessionsState::agentSessionsChanged, sessionCount, refit);
    onChange(m_app.health(), &HealthState::healthStripItemsChanged, healthCount, refit);
    onChange(m_app.mail(), &MailState::emailUrgentBannerChanged, hasNoBanner, refit);
    onChange(m_app.chat(), &ChatState::islandConfirmChanged, hasConfirm, refit);
    onChange(m_app.chat(), &ChatState::chatInlinePromptChanged, hasPrompt, refit);
    onChange(&SpokenScheduleStore::shared(), &SpokenScheduleStore::itemsChanged, hasTimer, refit);
    onChange(m_app.island(), &IslandState::stripsHeightChanged, &IslandState::stripsHeight, refit);
    // Without a motion: in a growing island, the line that the user is writing would appear last.
    onChange(m_app.island(), &IslandState::composerHeightChanged, &IslandState::composerHeight,
             [this] { m_driver.applyFrameIfNeeded(Animated::No); });
    onChange(m_app.island(), &IslandState::dropBagChanged, hasNoDrops, refit);
    onChange(m_app.island(), &IslandState::isDropTargetedChanged, &IslandState::isDropTargeted, refit);
    onChange(m_app.island(), &IslandState::islandFullHeightChanged, &IslandState::islandFullHeight, refit);

    // An expanded island ignores these changes. Whether it is expanded is decided on the first
    // turn, and the frame is applied on the next.
    const Reaction refitGlow = [this, refit] {
        if (!m_app.island()->isExpanded())
            refit();
    };
    onChange(m_app.talk(), &TalkState::isListeningChanged, &TalkState::isListening, refitGlow);
    onChange(m_app.talk(), &TalkState::statusChanged, &TalkState::status, refitGlow);
    // Ignores the topic it is handed, because the answer depends on more than one of them. Both
    // connections below use it, each with a last value of its own.
    const auto isTalking = [this](const auto &) { return IslandSizing(m_app).isTalking(); };
    onChange(m_app.talk(), &TalkState::talkFlagsChanged, isTalking, refitGlow);
    onChange(&DictationController::shared(), &DictationController::phaseChanged, isTalking, refitGlow);
    const auto fullScreen = [island = m_app.island()](const auto &) { return island->fullScreen(); };
    onChange(Platform::current().windows.get(), &Windows::fullScreenChanged, fullScreen, refitGlow);
}

void PanelSubscriptions::watchOverlays()
{
    onChange(&DictationController::shared(), &DictationController::isAwaitingApprovalChanged,
             &DictationController::isAwaitingApproval, [this] { m_driver.applyFrameIfNeeded(Animated::No); });

    // Runs when settings or picker are shown and also when they are hidden. The guard lets the
    // signal out only while one of them is still shown.
    const Reaction comeToFront = [this] {
        if (m_app.island()->collapseGuards().settingsOrPickerShown)
            Q_EMIT frontWanted();
    };
    onChange(m_app.island(), &IslandState::showSettingsChanged, &IslandState::showSettings, comeToFront);
    onChange(m_app.island(), &IslandState::showModelPickerChanged, &IslandState::showModelPicker, comeToFront);

    OnboardingCoordinator *onboarding = &OnboardingCoordinator::shared();
    onChange(onboarding, &OnboardingCoordinator::isPresentedChanged, &OnboardingCoordinator::isPresented,
             [this, onboarding] {
                 Q_EMIT frontWanted();
                 if (onboarding->isPresented())
                     return m_driver.applyFrameIfNeeded(Animated::Yes);
                 // Without this the new frame would wait for a motion under way to end. Here the
                 // panel must have its frame before the island is opened below.
                 m_driver.supersedeFrameApply();
                 m_driver.applyFrameIfNeeded(Animated::No);
                 m_app.island()->open(IslandState::Opening::FromAfar, IslandPane::Chat); // shows newcomers where it is
             });
}

void PanelSubscriptions::didExpand()
{
    // The frame comes first, so that whoever hears `surfaceApplied` finds it already applied or
    // its motion begun.
    m_driver.applyFrameIfNeeded(Animated::Yes);
    Q_EMIT surfaceApplied();
    m_companionTask.start(m_clock, companionDelay, [this] {
        updateAvatarFreezes();
        // Asked after the delay, not when the island opened, so a talk that has begun since then
        // still keeps the companion from flying.
        if (!m_app.island()->talkKeepsIslandOpen())
            m_app.companion()->hud()->flyToNotchIfNeeded();
        m_app.companion()->views().refreshLookTracker();
    });
    // One more turn later than the frame. `tellDictation()` reads the state itself, so if the
    // island has closed by then, it reports that.
    later([this] { tellDictation(); });
}

void PanelSubscriptions::didCollapse()
{
    // Comes first: an island closed within 20 ms of opening would otherwise still send the
    // companion to the notch after `flyHomeIfNeeded()`.
    m_companionTask.cancel();
    m_app.companion()->hud()->flyHomeIfNeeded();
    // Breaks off the opening motion, since `applyFrameIfNeeded()` would otherwise let it finish
    // before the panel begins to close.
    m_driver.supersedeFrameApply();
    tellDictation();
    m_driver.applyFrameIfNeeded(Animated::Yes);
    Q_EMIT surfaceApplied();
    m_app.companion()->views().refreshLookTracker();
    updateAvatarFreezes();
}

void PanelSubscriptions::updateAvatarFreezes()
{
    using enum AvatarSlot;
    // Works out all four slots from the present state, so it can be called after any change and
    // repeated freely. The preview in the settings runs only if the island is expanded, shows the
    // settings and has the preview mounted. The head follows its own visibility, whether the
    // island is open or not.
    const IslandState &island = *m_app.island();
    CompanionViews &views = m_app.companion()->views();
    const bool showsPreview = island.isExpanded() && island.showSettings() && views.isSettingsPreviewMounted();
    views.setFrozenByIsland(Portrait, !island.isExpanded());
    views.setFrozenByIsland(Compact, true);
    views.setFrozenByIsland(Settings, !showsPreview);
    views.setFrozenByIsland(Hud, !m_app.companion()->hud()->isHeadVisible());
}

void PanelSubscriptions::tellDictation()
{
    DictationController &dictation = DictationController::shared();
    // The flag is written only if it differs, but the overlay is told of changed content on each
    // call.
    if (dictation.notchExpanded() != m_app.island()->isExpanded())
        dictation.setNotchExpanded(m_app.island()->isExpanded());
    dictation.noteOverlayContentChanged();
}

#include "moc_PanelSubscriptions.cpp"
