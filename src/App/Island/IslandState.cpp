#include "App/Island/IslandState.h"

#include "App/AppState.h"
#include "App/Island/IslandHover.h"
#include "App/Island/SettingsUIState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Presence/Conversation.h"
#include "App/Presence/Presence.h"
#include "Dictation/DictationController.h"
#include "Island/Panel/IslandPanel.h"
#include "Perf/PerfJourney.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Settings/IslandSettings.h"

#include <QMetaEnum>

using namespace std::chrono_literals;
using IslandHoverExpandPolicy::MinimizeReason;

IslandState::IslandState(AppState &app)
    : m_dropBag{.droppedAt = Platform::current().clock->now()},
      m_app(app),
      m_hover(std::make_unique<IslandHover>(*this, *Platform::current().clock))
{
    connect(&KeyFocus::shared(), &KeyFocus::fieldChanged, this, &IslandState::changeAfterTyping, Qt::QueuedConnection);
}

IslandState::~IslandState() = default;

IslandPanel &IslandState::panel() const
{
    static IslandPanel none;
    return m_panel ? *m_panel : none;
}

void IslandState::setSurface(IslandSurface surface)
{
    m_surface = surface;
    Q_EMIT surfaceChanged();
    if (isExpanded())
        return;
    m_holdExpandedUntilEngaged = false;
    m_holdExpandedHasBeenHovered = false;
    m_keptFeed = {};
    m_questionsWhenClosed = m_questions;
    if (m_showSettings)
        closeSettings();
}

void IslandState::setShowSettings(bool show)
{
    const bool wasShown = std::exchange(m_showSettings, show);
    Q_EMIT showSettingsChanged();
    if (show) {
        expandSurface();
        Q_EMIT keysWanted();
    } else if (wasShown) {
        m_app.presence()->stopVoicePreview();
        writeIslandFullHeight(false);
    }
}

bool IslandState::talkKeepsIslandOpen() const
{
    const Presence &talk = *m_app.presence();
    return talk.isRecordingHeldTalk() || talk.isPushToTalkTurnInFlight()
        || DictationController::shared().isAwaitingApproval();
}

bool IslandState::hasNewQuestion() const
{
    const auto isNew = [this](const auto &question) {
        return !question.second.isEmpty() && question.second != m_questionsWhenClosed.value(question.first);
    };
    return std::ranges::any_of(m_questions.asKeyValueRange(), isNew);
}

IslandHoverExpandPolicy::CollapseState IslandState::collapseGuards() const
{
    const Conversation &chat = *m_app.conversation();
    return {.talkHoldsOpen = talkKeepsIslandOpen(),
            .sessionsDrillActive = OnboardingCoordinator::shared().isSessionsDrillActive(),
            .holdUntilEngaged = awaitsPointer(),
            .awaitsAnswer = hasNewQuestion(),
            .settingsOrPickerShown = m_showSettings || showModelPicker(),
            .composerShown = chat.showChatComposer(),
            .awaitsReply = chat.showChatComposer() && chat.isChatBusy(),
            .fieldInUse = panel().isWriting()};
}

void IslandState::expandSurface()
{
    if (isExpanded())
        return;
    PerfJourney::begin(PerfJourney::ID::IslandExpand, PerfJourney::OpenPolicy::KeepExisting);
    m_hover->beginSettling();
    setSurface(IslandSurface::Expanded);
    panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void IslandState::toggleSurface()
{
    if (isExpanded()) {
        // The pointer may have opened it just before the click that was meant to.
        if (m_hover->settlingLeft() == 0ms)
            minimizeIsland(MinimizeReason::UserAction);
        return;
    }
    PerfSignposts::interval("island.expand", [this] {
        m_userCollapsedIsland = false;
        expandSurface();
        m_hover->armHoverLeaveWatch();
    });
    Q_EMIT keysWanted();
}

void IslandState::holdUntilEngaged()
{
    m_holdExpandedUntilEngaged = true;
    m_holdExpandedHasBeenHovered = false;
}

void IslandState::expandFromAfar()
{
    holdUntilEngaged();
    if (isExpanded())
        Q_EMIT keysWanted();
    else
        toggleSurface();
}

void IslandState::showForUser()
{
    m_userCollapsedIsland = false;
    if (isExpanded())
        return;
    if (!m_hover->isHovering())
        holdUntilEngaged();
    PerfSignposts::interval("island.expand", [this] { expandSurface(); });
}

void IslandState::showMissedCard()
{
    if (isExpanded() || !hasNewQuestion())
        return;
    if (!m_questions.value(Question::ToolCall).isEmpty())
        expandIslandIfAllowed(Pin::Yes);
    else if (!m_questions.value(Question::Mail).isEmpty())
        expandIslandIfAllowedPublic();
}

void IslandState::expandIslandIfAllowed(Pin pin)
{
    if (m_suppressIslandExpandThisTurn || (m_userCollapsedIsland && pin == Pin::No))
        return;
    if (isExpanded())
        return showForUser();
    afterTyping([this] { showForUser(); });
}

void IslandState::expandIslandIfAllowedPublic()
{
    if (BrillhavenSettings::autoExpandOnNotifications())
        expandIslandIfAllowed(Pin::No);
}

void IslandState::afterTyping(const std::function<void()> &change)
{
    m_changesAfterTyping << change;
    changeAfterTyping();
}

void IslandState::changeAfterTyping()
{
    // The composer stays where it is, whatever the island shows above it.
    if (KeyFocus::shared().field() && !Conversation::chatComposerFieldFocused())
        return;
    const auto changes = std::exchange(m_changesAfterTyping, {});
    for (const auto &change : changes)
        change();
}

void IslandState::minimizeIsland(MinimizeReason reason)
{
    PerfJourney::end(PerfJourney::ID::IslandExpand);
    const bool isByPointer = reason == MinimizeReason::UserAction || reason == MinimizeReason::HoverLeave;
    if (isByPointer && !isExpanded() && !m_showSettings)
        return;

    // The pointer that has just closed the island is still over it.
    const bool isDismissed = reason == MinimizeReason::UserAction || reason == MinimizeReason::StopListening;
    m_userCollapsedIsland = isDismissed;
    m_hover->suppressExpandFor(isDismissed ? 480ms : 0ms);
    expandSessionRefreshTask.stop();
    m_hover->reset();

    m_app.conversation()->setShowChatComposer(false);
    setShowModelPicker(false);
    setIsDropTargeted(false);
    writeIslandFullHeight(false);
    setSurface(IslandSurface::Collapsed);
}

void IslandState::setIslandFullHeight(bool full, Pin pin)
{
    if (pin == Pin::Yes)
        m_userCollapsedIsland = false;
    if (!full && !islandFullHeight())
        return;
    if (full && !isExpanded()) {
        m_hover->beginSettling();
        setSurface(IslandSurface::Expanded);
    }
    writeIslandFullHeight(full);
    if (full)
        setIslandPane(IslandPane::Chat);
    panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void IslandState::cycleIslandPane(Direction direction)
{
    const int panes = QMetaEnum::fromType<IslandPane>().keyCount();
    const int step = direction == Direction::Forward ? 1 : panes - 1;
    chooseIslandPane(IslandPane((int(islandPane()) + step) % panes));
}

void IslandState::setIslandPane(IslandPane pane)
{
    if (panel().isWriting())
        afterTyping([this, pane] { writeIslandPane(pane); });
    else
        writeIslandPane(pane);
}

void IslandState::chooseIslandPane(IslandPane pane)
{
    writeIslandPane(pane);
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
    if (pane == IslandPane::Sessions && onboarding.isSessionsDrillActive())
        onboarding.markDrillComplete(OnboardingCoordinator::TutorialDrill::Sessions);
}

void IslandState::setHovering(bool hovering)
{
    m_hover->setHovering(hovering);
}

void IslandState::openSettings()
{
    SettingsUIState::shared().prepareOnOpen();
    Q_EMIT settingsOpening();
    m_userCollapsedIsland = false;
    Q_EMIT islandFullHeightChanged();
    setShowSettings(true);
}

void IslandState::closeSettings()
{
    setShowSettings(false);
    Q_EMIT settingsClosed();
}

#include "moc_IslandState.cpp"
