/*
 * Works out how high the island's panel must be from the present state of the app. targetFrame
 * picks the collapsed or the open case; for the open one, content() gathers the heights of the
 * side column, feed, footer and top strips, and PanelHeightPolicy fits them to the screen. No size
 * is stored here: each call reads the states afresh, so a caller has to ask again after a change.
 */
#include "App/Panel/IslandSizing.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Island/Chat/IslandChatMetrics.h"
#include "Island/IslandGeometry.h"
#include "Island/ScreenDetector.h"
#include "Platform/Platform.h"
#include "Quota/UsageStripLayout.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Settings/IslandSettings.h"

#include <cmath>

constexpr double portraitHeight = 158;
constexpr double brainPaneHeight = 270;
constexpr double promptCardHeight = 150;

bool IslandSizing::isVoiceActive() const
{
    const AgentStatus status = m_app.talk()->status();
    return m_app.talk()->voiceInputActive() || status == AgentStatus::Speaking || status == AgentStatus::Thinking
        || status == AgentStatus::Tooling || !m_app.sessions()->activeThinkingAgentIDs().isEmpty();
}

// Dictation counts here but not in isVoiceActive, which in turn counts agents that are thinking on
// their own.
bool IslandSizing::isTalking() const
{
    return m_app.talk()->voiceInputActive() || m_app.talk()->talkTurnBusy()
        || DictationController::shared().phase() != DictationPhase::Idle;
}

PanelHeightPolicy::CollapsedMetrics IslandSizing::collapsedMetrics(NotchMetrics notch) const
{
    using enum PanelHeightPolicy::Activity;
    notch.isOverWindows |= m_app.island()->fullScreen() == FullScreen::Work; // which covers the desktop's panel
    // Talking is asked first, because open voice input satisfies both questions and must give
    // Talk, not Work.
    return PanelHeightPolicy::collapsedMetrics(notch, isTalking() ? Talk : isVoiceActive() ? Work : Quiet);
}

double IslandSizing::expandedSideColumnHeight() const
{
    const QuotaState &quotas = *m_app.quotas();
    const double strip =
        UsageStripLayout::height(quotas.providerQuotas(), BrillhavenSettings::hiddenQuotaProviders(),
                                 {.hiddenExpanded = quotas.quotaHiddenExpanded(),
                                  .isRefreshing = quotas.providerQuotasRefreshing(),
                                  .showWindows = quotas.pinQuotaWindows() || quotas.usageWindowsHovered()});
    // Settings take the portrait's room even when no portrait is shown. Without a quota strip this
    // gives 0 + 158.
    if (m_app.companion()->showCompanionPortrait() || m_app.island()->showSettings())
        return strip + portraitHeight;
    // With neither a strip nor a portrait, a height of 8 remains, so the column never falls to
    // zero.
    return strip > 0 ? strip : 8;
}

// Settings and the review of dictated words both close the composer, and the footer then falls
// back to its line of text.
bool IslandSizing::isComposerOpen() const
{
    return m_app.chat()->showChatComposer() && !m_app.island()->showSettings()
        && !DictationController::shared().isAwaitingApproval();
}

double IslandSizing::footerLineHeight() const
{
    // The line grows with the text scale but never shrinks below 18: a scale of 1.5 gives 27, and
    // 0.8 still gives 18.
    return isComposerOpen() ? 30 : std::round(18 * std::max(1.0, m_app.presentation()->uiTextScale()));
}

/// The composer takes up to a third of the island.
double IslandSizing::footerHeight(const PanelHeightPolicy::Content &content) const
{
    const double wanted = m_app.island()->composerHeight();
    // A composer that needs no more than the footer already has leaves it unchanged.
    if (!isComposerOpen() || wanted <= content.footer)
        return content.footer;
    const Screen screen = ScreenDetector::preferredScreen(*Platform::current().screens);
    // The third is taken of a panel whose footer is still a single line, so the composer cannot
    // raise its own limit. If it wants 300 and that panel is 600 high, it gets 200.
    return std::min(wanted, std::round(PanelHeightPolicy::expandedPanelHeight(content, screen) / 3));
}

static int cardCount(const SessionsState &sessions)
{
    return SessionIslandSlotPolicy::realCardCount(sessions.visibleAgentSessions(), sessions.sessionGroupingMode(),
                                                  Platform::current().folders.home);
}

/// While spoken words are under review, their editor stands in place of the last spoken line.
static QList<OrchestratorChatMessage> shownLines(const ChatState &chat)
{
    // This is a copy, so putting in the draft changes the measured text and not the chat itself.
    QList<OrchestratorChatMessage> lines = chat.orchestratorChat();
    if (const DictationController &dictation = DictationController::shared(); dictation.isAwaitingApproval()) {
        // Searched from the end, to find the newest line that the user spoke here; typed lines are
        // passed over. If there is none, the lines are measured as they are.
        const auto edited = std::find_if(lines.rbegin(), lines.rend(), [](const OrchestratorChatMessage &line) {
            return line.role == OrchestratorChatMessage::Role::User && line.origin == ChatTurnOrigin::LocalVoice;
        });
        if (edited != lines.rend())
            edited->text = dictation.approvalDraft();
    }
    return lines;
}

// An estimate for the pane in front. Sessions depend on the number of cards, and Chat on its
// lines, the width and the text scale, with room added for an inline prompt; Brain has a fixed
// height.
double IslandSizing::expandedFeedHeight(double islandWidth) const
{
    switch (m_app.island()->islandPane()) {
    case IslandPane::Sessions: return PanelHeightPolicy::sessionsFeedHeight(cardCount(*m_app.sessions()));
    case IslandPane::Chat:
        return IslandChatMetrics::estimatedChatFeedHeight(shownLines(*m_app.chat()), islandWidth, chatFeedIsBusy(),
                                                          m_app.presentation()->uiTextScale())
            + (m_app.chat()->chatInlinePrompt() ? promptCardHeight : 0);
    case IslandPane::Brain: break;
    }
    return brainPaneHeight;
}

// Settings hide the health rows, the schedule and any confirmation that is not about mail. Urgent
// mail and the mail card keep their room even then. A mail card counts as the handoff and not as a
// confirmation, so its room is not reserved twice.
IslandExpandedTopChrome::Inputs IslandSizing::expandedTopChrome() const
{
    const bool showsSettings = m_app.island()->showSettings();
    const auto &card = m_app.chat()->islandConfirm();
    const bool isMail = card && card->kind == IslandConfirm::Kind::Mail;
    return {.healthRows = showsSettings ? 0 : int(m_app.health()->healthStripItems().size()),
            .showsEmailUrgent = !m_app.mail()->emailUrgentBanner().isEmpty(),
            .showsConfirm = card && !isMail && !showsSettings,
            .showsSchedule = SpokenScheduleStore::shared().nextTimer() && !showsSettings,
            .showsEmailHandoff = isMail};
}

double IslandSizing::sessionsContentFloor() const
{
    const IslandState &island = *m_app.island();
    const bool showsSessions = !island.showSettings() && island.islandPane() == IslandPane::Sessions;
    // The height of a feed with no cards serves as the least height while the sessions are in
    // front.
    return showsSessions ? PanelHeightPolicy::sessionsFeedHeight(0) : 0;
}

bool IslandSizing::chatFeedIsBusy() const
{
    // While dictated words await approval the feed is measured as idle, even if the chat is busy.
    return m_app.chat()->isChatBusy() && !DictationController::shared().isAwaitingApproval();
}

PanelHeightPolicy::Content IslandSizing::content(double islandWidth) const
{
    const IslandState &island = *m_app.island();
    const bool showsSettings = island.showSettings(); // their height must not depend on the pane behind them
    // Long texts make the strips higher than the estimate.
    const double strips = island.stripsHeight() > 0 ? island.stripsHeight() + 8 : 0;
    // The feed takes the larger of the present estimate and the kept height, so it does not shrink
    // below what was kept. The top strips likewise take the larger of the estimate and the
    // measured height.
    PanelHeightPolicy::Content content{
        .sideColumn = expandedSideColumnHeight(),
        .feed = showsSettings ? 0 : std::max(expandedFeedHeight(islandWidth), island.keptFeedHeight()),
        .footer = footerLineHeight(),
        .topChrome = std::max(IslandExpandedTopChrome::estimate(expandedTopChrome()), strips),
        .sessionsFloor = sessionsContentFloor(),
        .isFullHeight = island.islandFullHeight(),
        .showsSettings = showsSettings};
    // Must come last: footerHeight reads the single-line footer set above, and derives the
    // composer's limit from all the other heights.
    content.footer = footerHeight(content);
    return content;
}

Frame IslandSizing::targetFrame(const Screen &screen) const
{
    const double height = m_app.island()->isExpanded()
        ? PanelHeightPolicy::expandedPanelHeight(content(IslandGeometry::islandWidth(screen)), screen)
        : collapsedMetrics(NotchMetrics::of(screen)).panelHeight();
    return IslandGeometry::panelFrame(screen, height);
}
