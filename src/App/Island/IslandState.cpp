/*
 * Decides when the island opens, closes or changes its pane, and remembers what the user has
 * already seen. An opening is judged by its reason in mayOpen(); one that the user didn't cause
 * may also wait in m_heldBack until typing ends, and is then judged afresh. IslandHover works in
 * both directions: it calls open() and minimizeIsland() here, and asks collapseGuards() whether it
 * may close. Closing takes a snapshot of the waiting questions, so setQuestion() has to come
 * before open() with Opening::Question, or the new card isn't noticed.
 */
#include "App/Island/IslandState.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandHover.h"
#include "App/Island/SettingsUIState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Island/Panel/IslandPanel.h"
#include "Island/ScreenDetector.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Settings/IslandSettings.h"

#include <QMetaEnum>

using namespace std::chrono_literals;
using IslandHoverExpandPolicy::MinimizeReason;

/// Anything but a question that has waited longer than this for the user to stop typing is dropped.
constexpr auto longestHold = 30s;

IslandState::IslandState(AppState &app)
    : m_dropBag{.droppedAt = Platform::current().clock->now()},
      m_app(app),
      m_hover(std::make_unique<IslandHover>(*this, *Platform::current().clock))
{
    // Queued, so the check runs from the event loop, after the code that moved the focus has
    // returned.
    connect(&KeyFocus::shared(), &KeyFocus::fieldChanged, this, &IslandState::changeAfterTyping, Qt::QueuedConnection);
    const Platform &platform = Platform::current();
    const auto lookBeneath = [this, &screens = *platform.screens] {
        m_fullScreen = fullScreenAt(ScreenDetector::preferredScreen(screens));
    };
    connect(platform.windows.get(), &Windows::fullScreenChanged, this, lookBeneath);
    connect(platform.screens.get(), &Screens::changed, this, lookBeneath);
    // The signals tell only of later changes, so the first state is read here.
    lookBeneath();
}

// Defined here because the header only declares IslandHover, and the unique_ptr needs the whole
// type to delete it.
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
    // From now on these cards count as seen. With "a" waiting at closing, isNew() is false until
    // the id becomes, say, "b".
    m_questionsWhenClosed = m_questions;
    // Must be read before closeSettings() below clears m_showSettings; returnToSettings() relies
    // on it.
    m_closedOverSettings = m_showSettings;
    if (m_showSettings)
        closeSettings();
}

void IslandState::setShowSettings(bool show)
{
    const bool wasShown = std::exchange(m_showSettings, show);
    Q_EMIT showSettingsChanged();
    if (show) {
        grow();
        Q_EMIT keysWanted();
    } else if (wasShown) {
        m_app.talk()->stopVoicePreview();
        writeIslandFullHeight(false);
    }
}

bool IslandState::showsChat() const
{
    return isExpanded() && islandPane() == IslandPane::Chat && !m_showSettings && !ScreenLock::shared().isOn();
}

bool IslandState::talkKeepsIslandOpen() const
{
    const TalkState &talk = *m_app.talk();
    return talk.talkSends() || talk.isPushToTalkTurnInFlight() || DictationController::shared().isAwaitingApproval();
}

void IslandState::noteTurnedAway()
{
    noteEngagement();
    m_questionsWhenClosed = m_questions;
}

bool IslandState::isNew(Question kind) const
{
    const QString id = m_questions.value(kind);
    // A kind that was never set yields an empty id, which means that no card waits.
    return !id.isEmpty() && id != m_questionsWhenClosed.value(kind);
}

IslandHoverExpandPolicy::CollapseState IslandState::collapseGuards() const
{
    const ChatState &chat = *m_app.chat();
    return {.talkHoldsOpen = talkKeepsIslandOpen(),
            .sessionsDrillActive = OnboardingCoordinator::shared().isSessionsDrillActive(),
            .holdUntilEngaged = awaitsPointer(),
            .awaitsAnswer = isNew(Question::ToolCall) || isNew(Question::Mail) || isNew(Question::Travel),
            .settingsOrPickerShown = m_showSettings || showModelPicker(),
            .composerShown = chat.showChatComposer(),
            .fieldInUse = panel().isWriting()};
}

void IslandState::open(Opening why)
{
    request(why, {});
}

void IslandState::open(Opening why, IslandPane pane)
{
    request(why, pane);
}

void IslandState::request(Opening why, std::optional<IslandPane> pane)
{
    // Relies on the order of the enum: Pointer, Click, FromAfar and Doing come first. A new reason
    // has to go on the right side of Doing.
    const bool isByUser = why <= Opening::Doing;
    const bool isAllowed = mayOpen(why);
    // An island that is already open takes nothing from the user's field, except when a question
    // would close the settings in which the user may be typing.
    const bool coversField = !isExpanded() || (why == Opening::Question && m_showSettings);
    if (isAllowed && !isByUser && coversField && isUserTyping())
        return holdBack(why, pane);
    // Done even if the opening is refused, so the pane is there when the island next opens.
    if (pane)
        setIslandPane(*pane);
    if (isAllowed)
        openNow(why);
}

bool IslandState::mayOpen(Opening why) const
{
    if (why <= Opening::Doing)
        return true;
    // A film only bars a closed island; the turn's suppression also refuses requests while it is
    // open.
    if (m_suppressIslandExpandThisTurn || (!isExpanded() && m_fullScreen == FullScreen::Film))
        return false;
    switch (why) {
    // A tool call comes through even after the user has closed the island. Mail has to meet the
    // conditions for news as well, and a travel card alone opens nothing.
    case Opening::Question: return isNew(Question::ToolCall) || (isNew(Question::Mail) && mayOpen(Opening::News));
    case Opening::Progress: return !m_userCollapsedIsland;
    case Opening::News: return !m_userCollapsedIsland && BrillhavenSettings::autoExpandOnNotifications();
    default: return true;
    }
}

void IslandState::openNow(Opening why)
{
    const bool wantsKeys = why == Opening::Click || why == Opening::FromAfar;
    // Worked out before grow() changes isExpanded().
    const bool staysForPointer =
        !isExpanded() && why != Opening::Pointer && why != Opening::Click && !m_hover->isHovering();
    if (why == Opening::FromAfar || staysForPointer)
        holdUntilEngaged();
    if (why == Opening::Question && m_showSettings && isNew(Question::ToolCall)) // the settings would cover the card
        closeSettings();
    // Resting the pointer on the island isn't taken as wanting news again, so the flag survives
    // such an opening.
    if (why != Opening::Pointer)
        m_userCollapsedIsland = false;
    // Counts from 0 after an opening by pointer. The first press makes it 1, so toggleSurface()
    // calls open() with Click, which clears the count; without a count, value_or(2) lets the next
    // click close the island.
    if (!isExpanded() || why == Opening::Click)
        m_pressesSincePointer = why == Opening::Pointer ? std::optional(0) : std::nullopt;
    if (!isExpanded()) {
        PerfSignposts::interval("island.expand", [this] { grow(); });
        if (wantsKeys)
            m_hover->armHoverLeaveWatch();
    }
    if (wantsKeys)
        Q_EMIT keysWanted();
}

void IslandState::grow()
{
    if (isExpanded())
        return;
    // Keeps the measurement that the hover dwell may have begun, so that the time of the dwell is
    // included.
    PerfJourney::begin(PerfJourney::ID::IslandExpand, PerfJourney::OpenPolicy::KeepExisting);
    // Comes before setSurface(), so whatever reacts to surfaceChanged finds the delay for leaving
    // already set.
    m_hover->beginSettling();
    setSurface(IslandSurface::Expanded);
    panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void IslandState::toggleSurface()
{
    if (!isExpanded() || m_pressesSincePointer.value_or(2) < 2)
        open(Opening::Click);
    else if (m_hover->settlingLeft() == 0ms) // else this is the second half of a double click
        minimizeIsland(MinimizeReason::UserAction);
}

void IslandState::holdUntilEngaged()
{
    m_holdExpandedUntilEngaged = true;
    m_holdExpandedHasBeenHovered = false;
}

bool IslandState::isUserTyping()
{
    // Typing in the chat's composer doesn't count: it stays in its place, whatever the island shows above it.
    return KeyFocus::shared().field() && !ChatState::chatComposerFieldFocused();
}

void IslandState::holdBack(std::optional<Opening> why, std::optional<IslandPane> pane)
{
    m_heldBack << HeldBack{why, pane, Platform::current().clock->elapsed()};
}

void IslandState::changeAfterTyping()
{
    if (isUserTyping())
        return;
    const Clock::Duration now = Platform::current().clock->elapsed();
    // The list is emptied first, because request() and setIslandPane() may hold a change back
    // again and append to it during the loop.
    for (const HeldBack &change : std::exchange(m_heldBack, {})) {
        // News held at 10 s is dropped if typing ends at 45 s, since 35 s is over the limit. A
        // question of the same age is asked again, and mayOpen() decides whether it is still new.
        if (change.why != Opening::Question && now - change.since > longestHold)
            continue;
        if (change.why)
            request(*change.why, change.pane);
        else
            setIslandPane(*change.pane);
    }
}

void IslandState::minimizeIsland(MinimizeReason reason)
{
    PerfJourney::end(PerfJourney::ID::IslandExpand);
    const bool isByPointer = reason == MinimizeReason::UserAction || reason == MinimizeReason::HoverLeave;
    // Other reasons go on even if the island is closed, and so still reset everything below.
    if (isByPointer && !isExpanded() && !m_showSettings)
        return;

    // The pointer that has just closed the island still rests on it, and must not open it again at once.
    const bool isDismissed = reason == MinimizeReason::UserAction || reason == MinimizeReason::StopListening;
    if (isDismissed)
        m_heldBack.clear();
    // Leaving with the pointer sets this to false, so news may open the island again.
    m_userCollapsedIsland = isDismissed;
    // 0ms moves the limit to the present, which lifts an earlier suppression.
    m_hover->suppressExpandFor(isDismissed ? 480ms : 0ms);
    expandSessionRefreshTask.stop();
    m_hover->reset();

    if (reason == MinimizeReason::UserAction)
        m_app.chat()->closeChatComposer();
    else
        m_app.chat()->setShowChatComposer(false);
    setShowModelPicker(false);
    setIsDropTargeted(false);
    writeIslandFullHeight(false);
    // Last, after the composer and pickers are put away; this takes the snapshot and closes the
    // settings.
    setSurface(IslandSurface::Collapsed);
}

void IslandState::setIslandFullHeight(bool full)
{
    if (!full && !islandFullHeight())
        return;
    m_userCollapsedIsland = false;
    const bool opens = full && !isExpanded();
    if (opens) {
        // grow() would sync the panel before the full height is written. Here a single sync at the
        // end covers both changes.
        m_hover->beginSettling();
        setSurface(IslandSurface::Expanded);
    }
    writeIslandFullHeight(full);
    if (opens) // an open island keeps its pane: the user wants to see more of it
        setIslandPane(IslandPane::Chat);
    panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void IslandState::cycleIslandPane(Direction direction)
{
    const int panes = QMetaEnum::fromType<IslandPane>().keyCount();
    // Going back adds panes - 1, since % of a negative number would be negative. With three panes,
    // Sessions gives (0 + 2) % 3 = 2, which is Brain. The enum's values must run from 0 without
    // gaps.
    const int step = direction == Direction::Forward ? 1 : panes - 1;
    chooseIslandPane(IslandPane((int(islandPane()) + step) % panes));
}

void IslandState::setIslandPane(IslandPane pane)
{
    // Held without a reason for opening; that is how changeAfterTyping() and chooseIslandPane()
    // tell a mere change of pane.
    if (panel().isWriting() && isUserTyping())
        holdBack({}, pane);
    else
        writeIslandPane(pane);
}

void IslandState::chooseIslandPane(IslandPane pane)
{
    // The user's choice outdates waiting changes of pane. Waiting openings stay, along with any
    // pane they bring.
    m_heldBack.removeIf([](const HeldBack &change) { return !change.why; });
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
    SettingsUIState::shared().startAtTop();
    Q_EMIT settingsOpening();
    m_userCollapsedIsland = false;
    Q_EMIT islandFullHeightChanged();
    setShowSettings(true);
}

void IslandState::returnToSettings()
{
    if (!m_closedOverSettings || m_showSettings)
        return;
    Q_EMIT settingsOpening();
    // Set directly, because setShowSettings() would open the island and ask for the keyboard.
    m_showSettings = true;
    Q_EMIT showSettingsChanged();
}

void IslandState::closeSettings()
{
    setShowSettings(false);
    Q_EMIT settingsClosed();
}

#include "moc_IslandState.cpp"
