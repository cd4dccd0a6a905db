/*
 * Runs the talk buttons and the realtime conversation. With hold-to-talk, a click records through
 * `beginPushToTalk` until the next click sends it, and `m_clickedIn` marks such a recording so
 * that it can be dropped once out of sight. Otherwise the click starts or ends a conversation,
 * whose session comes up after a short delay. `stopListening` is the common way out: it drops
 * waiting questions, stops the sessions and returns the display to rest.
 */
#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Talk/NextQuestion.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkSessions.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Talk/TalkTurn.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto realtimeStartDelay = 250ms;
constexpr qint64 secondsBeforeSleepPhrases = 5;

void TalkState::toggleListening()
{
    KeyFocus::shared().noteRequest();
    // Reads the state when it runs, not at the click, so of two quick clicks the second finds the
    // recording of the first and sends it.
    const auto toggle = [this] {
        // Asked before stopping, else the click would throw away what has been recorded.
        if (talkSends())
            return endPushToTalk();
        if (isHoldToTalk() ? talkShowsStop() : isListening() || realtime().isLive())
            return stopListening(Minimize::Yes);
        if (isHoldToTalk())
            recordUntilNextClick(TalkSurface::Island);
        else
            startListening();
    };
    QMetaObject::invokeMethod(this, toggle, Qt::QueuedConnection);
}

void TalkState::toggleHudTalkMic()
{
    KeyFocus::shared().noteRequest();
    if (talkSends())
        return endPushToTalk();
    if (talkShowsStop()) {
        if (isPushToTalkTurnInFlight())
            hardCancelTalk();
        else
            stopListening(Minimize::No);
        // After `stopListening` this returns at once, as the surface is the island by then. After
        // a cancel it closes the HUD's talk, if the turn is over.
        return finishEphemeralHudTalkSessionIfNeeded();
    }
    recordUntilNextClick(TalkSurface::Hud);
    m_app.companion()->hud()->refocusWhisperField();
}

void TalkState::recordUntilNextClick(TalkSurface surface)
{
    beginPushToTalk(surface);
    // The press may not have led to a recording, and the mark is set only for one that runs. It
    // has to come after `beginPushToTalk`, which clears it.
    if (!talkSends())
        return;
    m_clickedIn = surface;
    showSessionLine(u"Recording… click Send when done"_s);
}

void TalkState::dropIfUnseen()
{
    // Only the place of the click counts: an open island doesn't keep a recording that was begun
    // in the HUD.
    const bool isSeen =
        m_clickedIn == TalkSurface::Hud ? m_app.companion()->hud()->isExpanded() : m_app.island()->isExpanded();
    if (!isSeen)
        freeMicrophone();
}

bool TalkState::freeMicrophone()
{
    if (isRecordedByClick())
        discardPushToTalk();
    // Asked anew after the drop; a recording that the key began is left alone and gives false.
    return !talkSends();
}

void TalkState::showListening(AgentStatus status)
{
    setIsListening(true);
    setStatus(status);
    setExpressionEvent(u"listening"_s);
    setAvatarAnim(u"idle_loop"_s);
}

void TalkState::armLocalPTTSession()
{
    TalkSurfaces::raise(m_app);
    // Idle although listening is on, as the session is merely armed and waits for the hold.
    showListening(AgentStatus::Idle);
    m_app.activity()->setStatusMessage(BrillhavenSettings::withHotkeys(u"Ready — hold {talk}, speak, release"));
    m_app.activity()->pushActivity(ActivityKind::Voice, u"Local PTT armed · STT "_s + HeldTalkSession::engineName());
    HeldTalkSession::warmTalkSTT();
}

void TalkState::startListening()
{
    if (ScreenLock::shared().isOn())
        return;
    if (isListening() || realtime().isLive())
        return;
    ActivityState &activity = *m_app.activity();
    m_app.brain()->refreshOpenAIAuthStatus();
    if (!realtimeReady()) {
        setStatus(AgentStatus::Error);
        activity.setStatusMessage(GPTRealtimeSession::missingKeyLine());
        TalkSurfaces::raise(m_app);
        TalkSurfaces::explain(m_app, GPTRealtimeSession::missingKeyLine());
        setExpressionEvent(u"error"_s);
        return activity.pushActivity(ActivityKind::Error, u"OpenAI credentials missing"_s);
    }

    Clock &clock = *Platform::current().clock;
    // A talk begun at 12:00:00 heeds sleep phrases from 12:00:05.
    sleepArmedAfter = clock.now().addSecs(secondsBeforeSleepPhrases);
    m_app.island()->open(IslandState::Opening::Result);
    setReplyText({});
    setPartialTranscript({});
    showListening(AgentStatus::Listening);
    activity.setStatusMessage(u"Starting GPT Realtime…"_s);
    activity.pushActivity(ActivityKind::Voice, u"Listening (GPT Realtime)"_s);
    m_realtimeStart.start(clock, realtimeStartDelay, [this] {
        // Closing a HUD talk switches listening off without cancelling this timer, so it has to be
        // checked again.
        if (isListening())
            realtime().start(GPTRealtimeSession::ConversationMode::FullDuplex);
    });
}

void TalkState::stopSessions()
{
    // A change of backend stops the sessions but leaves listening on, so the timer's own check
    // would not hold back a start that still waits.
    m_realtimeStart.cancel();
    clearCancelConfirmation();
    if (realtime().state() != GPTRealtimeSession::State::Idle)
        realtime().stop();
    rivudero().stop();
    announcer().cancel();
    localPTT().stop();
    m_capturedPTTBackend.reset();
    turn().abandon();
}

void TalkState::showRest()
{
    levels().clear();
    // Not simply idle, as a typed or remote turn may still be running.
    setStatus(restingStatus());
    setExpressionEvent(u"lifecycle:end"_s);
    speechActivityGate().enterIdle();
}

void TalkState::stopListening(Minimize minimize)
{
    talkSurface = TalkSurface::Island;
    m_next->dropAll();
    stopSessions();
    m_app.delegation()->stopFollowingRun();
    setPttAnswerReady(false);
    setIsListening(false);
    showRest();
    // Without force, a running celebration would refuse the change and play on.
    setAvatarAnim(u"idle_loop"_s, Force::Yes);

    ActivityState &activity = *m_app.activity();
    // Stopping in place leaves the island as it is; only the other way minimizes it.
    if (minimize == Minimize::No) {
        activity.pushActivity(ActivityKind::Voice, u"Stopped listening"_s);
        return activity.setStatusMessage(u"Stopped"_s);
    }
    activity.pushActivity(ActivityKind::Voice, u"Sleep — stopped & minimized"_s);
    m_app.island()->minimizeIsland(IslandHoverExpandPolicy::MinimizeReason::StopListening);
    activity.setStatusMessage(u"Goodnight"_s);
}
