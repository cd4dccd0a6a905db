#pragma once

#include "Companion/HudChatPlacement.h"
#include "Companion/HudStates.h"
#include "Companion/HudSwipe.h"
#include "Companion/Underlay/HudUnderlayContext.h"
#include "Dictation/DictationSurfaces.h"
#include "Platform/DelayedWork.h"
#include "Platform/Force.h"
#include "Platform/Pending.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Safety/KeptDraft.h"

class AppState;
class CompanionViews;
struct HudThrowPath;

/// The floating companion: its head, the bubble beside it, and how they move. The windows only follow what is published
/// here. Places are those of `Frame`, whose y grows upwards.
class CompanionHudController : public QObject, public DictationHud
{
    Q_OBJECT
    PUBLISHED(QString, draft, setDraft)
    PUBLISHED(bool, talkReviewPending, setTalkReviewPending)

    // Worked out here, and reported only when they really change.
    PUBLISHED(bool, isHeadVisible, writeIsHeadVisible)
    PUBLISHED(bool, isExpanded, writeIsExpanded)
    PUBLISHED(bool, whisperFieldFocused, writeWhisperFieldFocused)
    PUBLISHED(bool, isDragging, writeIsDragging)
    PUBLISHED(bool, showsFace, writeShowsFace) ///< else the orb is shown
    PUBLISHED(bool, faceAnimates, writeFaceAnimates) ///< only while the head stands still
    PUBLISHED(bool, ignoresMouse, writeIgnoresMouse)
    PUBLISHED(double, headSize, writeHeadSize)
    PUBLISHED(double, faceOffsetX, writeFaceOffsetX)
    PUBLISHED(double, faceScale, writeFaceScale, 1)

public:
    CompanionHudController(AppState &app, QObject *parent);
    ~CompanionHudController() override;

    /// Nothing is shown before this, nor after `shutdown`.
    void attach();
    void shutdown();
    void refreshVisibility();

    Frame headFrame() const { return {m_liveHeadOrigin.x(), m_liveHeadOrigin.y(), headSize(), headSize()}; }
    Frame faceFrame() const { return headFrame().grown(-HudChatPlacement::faceInset); }
    Q_SIGNAL void headFrameChanged();
    void applyHeadDiameter(double diameter);
    Screen screenForHead() const { return screenFor(headFrame()); }

    /// Where the open bubble is; of a closed one, where it was.
    const Frame &bubbleFrame() const { return m_bubbleFrame; }
    Q_SIGNAL void bubbleFrameChanged();
    /// `pointer` comes from a view, so its y grows downwards.
    Q_INVOKABLE void resizeMoved(QPointF pointer);
    Q_INVOKABLE void resizeEnded();

    /// Opens the bubble. The keyboard stays with the program that has it.
    void expand();
    /// Opens the bubble for the user to type in.
    void expandWithKeys();
    Q_INVOKABLE void collapse();
    Q_INVOKABLE void toggleBubble();
    /// Puts the cursor into the bubble's field, if the bubble has the keyboard already.
    void refocusWhisperField();
    Q_SIGNAL void inputFocusWanted();
    Q_SIGNAL void keysWanted();
    void keysLeft();
    Q_INVOKABLE void updateInputFocus(bool isFocused);
    Q_INVOKABLE void send();
    Q_INVOKABLE void openInIsland();

    void pointerEnteredHead();
    void pointerEnteredChrome();
    void pointerExitedChrome();

    void dragBegan(QPointF pointer);
    void dragMoved(QPointF pointer);
    /// True for a tap.
    bool finishHeadPress();
    /// Ends the press; a tap opens or closes the bubble.
    void headReleased();

    /// How far two fingers on the head have moved since the last call.
    void handleSwipe(QPointF travel);
    bool isSwiping() const { return m_swipe.has_value(); }
    void throwHead(QPointF velocity);

    CompanionFlightPhase flightPhase() const { return m_flightPhase; }
    Q_SIGNAL void flightPhaseChanged();
    void flyToNotchIfNeeded();
    void flyHomeIfNeeded();

    QCoro::Task<std::optional<QString>> presentTalkReview(QString text, std::stop_token stop) override;
    /// False if none was pending.
    bool submitPendingTalkReview();
    void dismissPendingTalkReview();
    bool shouldReceivePressToType() const override;
    void appendDictatedText(const QString &text) override;

    PUBLISHED_OPTIONAL(HudUnderlayContext, underlayContext, setUnderlayContext)
    /// Looks for the window beneath the head. The result is published a moment later.
    void refreshUnderlayContext(Force notify = Force::No);
    /// Looks for the window beneath the head, for a turn that waits for the result.
    QCoro::Task<std::optional<HudUnderlayContext>> resolveUnderlay(Force notify = Force::No);

private:
    using Review = Pending<std::optional<QString>>;
    struct Resize
    {
        QSizeF size;
        QPointF pointer;
    };

    struct UnderlayLookups
    {
        int begun = 0, published = 0, running = 0;
        std::optional<Force> waiting;
        std::optional<Clock::Duration> lastRefreshAt;
    };

    static Clock &clock();
    static Screen screenFor(const Frame &head);
    CompanionViews &views() const;
    bool isAllowed() const;
    void publishDerivedState();
    void stopInteractionWork();
    void updateProximityMonitor();

    void restoreHeadOrigin();
    void moveHead(QPointF origin);
    void settleHead();
    void recomputeLayouts();
    void syncBubbleSizeForContent();

    void cancelFlight();
    void hop(Clock::Duration start, CompanionFlightNotchSide side);
    void applyFaceTransform(double offsetX, double scale);
    void slide(Clock::Duration start, const HudThrowPath &path);
    void land(QPointF origin);

    void answerTalkReview(const std::optional<QString> &text);

    void refreshUnderlayContextThrottled(Clock::Duration minInterval);
    void scheduleUnderlayResample(size_t round = 0);

    AppState &m_app;
    KeptDraft m_keptDraft;
    std::unique_ptr<QObject> m_attachment; ///< the context of all connections that end with `shutdown`

    HudDockState m_dock;
    HudChatMode m_chatMode = HudChatMode::Collapsed;
    HudMotionMachine m_motion;
    CompanionFlightPhase m_flightPhase = CompanionFlightPhase::Home;
    bool m_pointerNearHead = false;
    bool m_isOverFilm = false; ///< which fills the head's screen
    QMetaObject::Connection m_clickThroughProximityMonitor;
    std::optional<HudSwipe> m_swipe;

    QPointF m_liveHeadOrigin;
    HudChatPlacement::Side m_chatSide = HudChatPlacement::Side::Right;
    QSizeF m_bubbleSize;
    Frame m_bubbleFrame;
    bool m_userResizedThisOpen = false;
    std::optional<Resize> m_resizeStart;

    std::optional<Review> m_talkReview;
    QString m_reviewed, m_typedBeforeReview;
    UnderlayLookups m_underlay;

    DelayedWork m_hoverExpandTask, m_leaveCollapseTask, m_secondPassTask;
    DelayedWork m_flightTask, m_swipeEndTask, m_lookResumeTask;
    DelayedWork m_pendingUnderlayRefreshTask;
    StopScope m_life;
};
