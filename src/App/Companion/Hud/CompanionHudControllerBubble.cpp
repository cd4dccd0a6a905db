/*
 * Opens and closes the bubble and handles what is typed or dictated into it. `m_chatMode` is the
 * shared state: hovering opens the bubble without the keyboard, a click or dictation asks for the
 * field, and leaving closes it after a delay unless it is in use. A talk review borrows the draft:
 * `presentTalkReview` puts the dictated text there and waits, until sending, dismissing or a stop
 * request ends it and the typed text returns.
 */
#include "App/Companion/Hud/CompanionHudController.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/PressToTypeLocalInsert.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Settings/CompanionSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using BrillhavenSettings::hudHoverExpand;

constexpr auto secondPassDelay = 120ms;
// A pointer that crosses the head in 200 ms opens nothing, as leaving cancels the wait.
constexpr auto hoverOpenDelay = 320ms;
// Gives the pointer time to get from the head to the bubble: arriving there after 200 ms cancels
// the closing.
constexpr auto leaveCloseDelay = 280ms;

void CompanionHudController::expand()
{
    if (!m_attachment || !BrillhavenSettings::showFloatingVessa())
        return;
    // A bubble already open keeps its focus mode and the size the user gave it.
    if (m_chatMode == HudChatMode::Collapsed) {
        m_chatMode = HudChatMode::Expanded;
        m_userResizedThisOpen = false;
    }
    refreshUnderlayContext();
    syncBubbleSizeForContent();
    // The sync above lays out only if the size changed, but the head may have moved while the
    // bubble was closed.
    recomputeLayouts();
    publishDerivedState(); // last, so that the bubble appears in its place
    m_secondPassTask.start(clock(), secondPassDelay, [this] { refreshUnderlayContext(); });
}

void CompanionHudController::expandWithKeys()
{
    expand();
    refocusWhisperField();
    // `expand` may have declined to open; then the keyboard must not be asked for.
    if (isExpanded())
        Q_EMIT keysWanted();
}

void CompanionHudController::collapse()
{
    dismissPendingTalkReview();
    m_chatMode = HudChatMode::Collapsed;
    // A resize left unfinished would keep the next bubble from fitting its content and choosing
    // its side.
    m_resizeStart.reset();
    publishDerivedState();
}

void CompanionHudController::toggleBubble()
{
    // The pointer may have opened the bubble on its way to the click that was to open it.
    const bool isOnlyHovered = hudHoverExpand() && m_chatMode == HudChatMode::Expanded;
    // With hover opening on, the first click on a hovered bubble gives it the keyboard, and the
    // next one closes it once the field has focus. With it off, a click closes any open bubble.
    if (isExpanded() && !isOnlyHovered)
        return collapse();
    expandWithKeys();
}

void CompanionHudController::refocusWhisperField()
{
    if (isExpanded())
        Q_EMIT inputFocusWanted();
}

void CompanionHudController::updateInputFocus(bool isFocused)
{
    // News of focus that arrives after closing must not open the bubble again.
    if (m_chatMode != HudChatMode::Collapsed)
        m_chatMode = isFocused ? HudChatMode::ExpandedFocused : HudChatMode::Expanded;
    publishDerivedState();
}

bool CompanionHudController::shouldReceivePressToType() const
{
    return isExpanded() && KeyFocus::shared().isTypingInto("whisperField"_L1);
}

void CompanionHudController::send()
{
    // During a review the draft is the answer to it, not a question for the chat.
    if (submitPendingTalkReview())
        return;
    const QString question = draft().trimmed();
    if (question.isEmpty())
        return;
    using enum ChatState::Sending;
    const ChatState::Sending sending = m_app.chat()->send(question);
    // The draft stays, so the user can send it later.
    if (sending == Wait)
        return;
    setDraft({});
    if (sending == Ask)
        m_app.chat()->sendOrchestratorChatFromHud(question, ChatTurnOrigin::LocalTyping);
}

void CompanionHudController::openInIsland()
{
    // Read before the bubble closes; without an underlay context no session is passed on.
    const auto sessionId = underlayContext() ? underlayContext()->linkedSessionId : std::nullopt;
    collapse();
    m_app.chat()->openIslandFromHud(sessionId);
}

void CompanionHudController::pointerEnteredHead()
{
    pointerEnteredChrome();
    const auto opensOnHover = [this] { return hudHoverExpand() && !isDragging() && !isExpanded(); };
    if (!opensOnHover())
        return;
    // Checked again when the delay ends, because a drag may have begun or the bubble opened
    // meanwhile.
    m_hoverExpandTask.start(clock(), hoverOpenDelay, [this, opensOnHover] {
        if (opensOnHover())
            expand();
    });
}

void CompanionHudController::pointerEnteredChrome()
{
    m_leaveCollapseTask.cancel();
    m_pointerNearHead = true;
    publishDerivedState();
}

void CompanionHudController::pointerExitedChrome()
{
    // During a drag the pointer may slip off the head, which doesn't count as leaving.
    if (isDragging())
        return;
    m_pointerNearHead = false;
    m_hoverExpandTask.cancel();
    m_swipe.reset();
    publishDerivedState();
    const auto closesOnLeave = [this] {
        const bool isInUse = KeyFocus::shared().place().overlay || m_app.talk()->talkSends() || talkReviewPending();
        return hudHoverExpand() && !isDragging() && isExpanded() && !isInUse;
    };
    if (!closesOnLeave())
        return;
    m_leaveCollapseTask.start(clock(), leaveCloseDelay, [this, closesOnLeave] {
        if (closesOnLeave())
            collapse();
    });
}

/// A bubble that opened by hovering stays open while its field has the keyboard. Now it may close.
void CompanionHudController::keysLeft()
{
    if (!m_pointerNearHead)
        pointerExitedChrome();
}

/// A head that lets clicks through gets no pointer events. It does so only where the desktop tells where the pointer is.
void CompanionHudController::updateProximityMonitor()
{
    // Dropped first in every case, so repeated refreshes never leave two connections.
    disconnect(std::exchange(m_clickThroughProximityMonitor, {}));
    const Platform &platform = Platform::current();
    if (m_dock.isHidden || !BrillhavenSettings::hudClickThroughWhenIdle() || !platform.screens->pointer())
        return;
    m_clickThroughProximityMonitor = connect(platform.keys.get(), &Keys::pointerMoved, this, [this, &platform] {
        const auto pointer = platform.screens->pointer();
        if (!pointer || isExpanded() || isDragging())
            return;
        const bool isNear = HudChatPlacement::mouseIsOverHead(*pointer, headFrame());
        // The pointer moves often; only crossing the head's border is published.
        if (std::exchange(m_pointerNearHead, isNear) != isNear)
            publishDerivedState();
    });
}

QCoro::Task<std::optional<QString>> CompanionHudController::presentTalkReview(QString text, std::stop_token stop)
{
    // The user can't answer in a bubble that isn't shown.
    if (stop.stop_requested() || !isHeadVisible())
        co_return std::nullopt;
    dismissPendingTalkReview();
    if (shouldReceivePressToType() && !draft().isEmpty())
        co_await KeyFocus::shared().pauseInTyping(stop);
    // The request may have been stopped during the pause in typing.
    if (stop.stop_requested())
        co_return std::nullopt;
    m_typedBeforeReview = draft();
    m_reviewed = text;
    setDraft(text);
    // If the user has begun to type in another program, the keyboard stays there.
    if (KeyFocus::shared().isWritingElsewhere())
        expand();
    else
        expandWithKeys();
    // The local copy tells after the wait whether the pending review is still this one or a later
    // one has taken its place.
    const Review review = m_talkReview.emplace();
    setTalkReviewPending(true);

    // Taken before the wait, since the controller may be gone afterwards; for that reason it is
    // also tested before any member is touched.
    const std::stop_token life = m_life.token();
    const auto answer = co_await review.wait(stop);
    if (!life.stop_requested() && m_talkReview == review)
        dismissPendingTalkReview();
    // A wait that was stopped and a review that was dismissed both come out as none.
    co_return answer.value_or(std::nullopt);
}

bool CompanionHudController::submitPendingTalkReview()
{
    if (!m_talkReview)
        return false;
    const QString text = draft().trimmed();
    // A review sent with an empty draft counts as dismissed, yet true is returned, so `send` goes
    // no further.
    answerTalkReview(text.isEmpty() ? std::nullopt : std::optional(text));
    return true;
}

void CompanionHudController::dismissPendingTalkReview()
{
    answerTalkReview(std::nullopt);
}

void CompanionHudController::answerTalkReview(const std::optional<QString> &text)
{
    // Emptied before anything is signalled, so a second call on the way finds nothing to answer.
    const std::optional<Review> review = std::exchange(m_talkReview, std::nullopt);
    if (!review)
        return;
    setTalkReviewPending(false);
    // The text that the user was typing before the review returns, with words that were corrected but not sent.
    const QString corrected = text || draft() == m_reviewed ? QString() : draft();
    setDraft(PressToTypeLocalInsertPolicy::merge(m_typedBeforeReview, corrected));
    review->fulfil(text);
}

void CompanionHudController::appendDictatedText(const QString &text)
{
    if (!BrillhavenSettings::showFloatingVessa())
        return;
    // If the bubble can't open, the words still reach the draft.
    if (!isExpanded())
        expand();
    setDraft(PressToTypeLocalInsertPolicy::merge(draft(), text));
    refocusWhisperField();
}
