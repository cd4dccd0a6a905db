#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkPermissions.h"
#include "App/Talk/TalkSessions.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Talk/TalkTurn.h"
#include "Perf/PerfJourney.h"
#include "Platform/Platform.h"
#include "Settings/CompanionSettings.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum ActiveVoiceBackend;

constexpr auto oldestHotBrief = 15s;

void TalkState::beginPushToTalk()
{
    PerfJourney::begin(PerfJourney::ID::TalkArm, PerfJourney::OpenPolicy::KeepExisting);
    if (OnboardingCoordinator &setup = OnboardingCoordinator::shared(); setup.isPresented()) {
        // Its drills run in the real island.
        m_app.companion()->setShowCompanionPortrait(true);
        BrillhavenSettings::showCompanionPortrait.set(true);
        setup.showWindow();
    }
    if (isHoldToTalk())
        PerfSignposts::interval("ptt.begin", [this] { beginPushToTalkMain(); });
    else
        toggleListening();
    PerfJourney::end(PerfJourney::ID::TalkArm);
}

void TalkState::beginPushToTalkMain()
{
    if (m_app.health()->denyTalkIfPoisoned())
        return;
    clearCancelConfirmation();
    if (isPushToTalkTurnInFlight())
        return handleProcessingCancelTap();

    ActivityState &activity = *m_app.activity();
    stopVoicePreview(); // or the microphone would hear it
    announcer().cancel();
    const ActiveVoiceBackend next = ActiveVoiceBackends::resolve(BrillhavenSettings::rivuderoEngine(), realtimeReady());
    if (next != backend()) {
        const TalkSurface surface = std::exchange(talkSurface, TalkSurface::Island);
        stopSessions(); // the former one may still be speaking
        talkSurface = surface;
    }
    m_capturedPTTBackend = next;
    setPttAnswerReady(false);
    const bool hasMicrophone = TalkPermissions::ensureForPress(activity);
    if (!isListening()) {
        setIsListening(true);
        activity.pushActivity(ActivityKind::Voice, u"Rivudero PTT"_s);
    }
    m_app.sessions()->hotBriefCache().refreshIfStale(oldestHotBrief, u"ptt-begin");
    setPartialTranscript({});

    m_pressedAt = Platform::current().clock->elapsed();
    if (HeldTalkSession *session = heldTalk()) {
        if (next == LocalPTT && !session->isActive())
            armLocalPTTSession();
        session->beginPushToTalk();
        if (!hasMicrophone && !session->pttHolding())
            activity.setStatusMessage(u"No microphone found"_s);
    } else {
        if (!realtime().isLive()) {
            setStatus(AgentStatus::Listening);
            activity.setStatusMessage(u"Arming cloud Realtime…"_s);
            realtime().start(GPTRealtimeSession::ConversationMode::PushToTalk);
        }
        realtime().beginPushToTalk();
        Q_EMIT talkFlagsChanged();
    }
    TalkSurfaces::raise(m_app);
}

void TalkState::endPushToTalk(std::optional<std::chrono::duration<double>> held)
{
    if (!isHoldToTalk()) {
        talkSurface = TalkSurface::Island;
        return;
    }
    HeldTalkSession *session = heldTalk();
    if (!session)
        return endRealtimeHold();
    session->endPushToTalk(held.value_or(Platform::current().clock->elapsed() - m_pressedAt));
    finishEphemeralHudTalkSessionIfNeeded();
}

void TalkState::endRealtimeHold()
{
    GPTRealtimeSession &session = realtime();
    // While it connects, the session sends nothing.
    if (session.pttHolding() && session.isLive() && session.state() != GPTRealtimeSession::State::Connecting)
        turn().commitPTTUserToChatOnRelease(partialTranscript());
    session.endPushToTalk();
    if (!m_app.chat()->isChatBusy())
        talkSurface = TalkSurface::Island;
    Q_EMIT talkFlagsChanged();
}

void TalkState::discardPushToTalk()
{
    clearCancelConfirmation();
    if (HeldTalkSession *session = heldTalk())
        session->discardPushToTalk();
    else
        realtime().discardPushToTalk();
    turn().abandon();
    levels().clear();

    ActivityState &activity = *m_app.activity();
    if (isListening()) {
        setStatus(restingStatus());
        setExpressionEvent(u"lifecycle:end"_s);
    }
    activity.setStatusMessage(isListening() ? BrillhavenSettings::withHotkeys(u"Cancelled — hold {talk} · Esc cancels")
                                            : u"Cancelled"_s);
    activity.pushActivity(ActivityKind::Voice, u"Discarded utterance"_s,
                          "Esc or chord — not sent to "_L1 + VessaPersonality::currentName());
    finishEphemeralHudTalkSessionIfNeeded();
}

void TalkState::endHudInput()
{
    if (talkSurface == TalkSurface::Hud)
        talkSurface = TalkSurface::HudFinishing;
}

void TalkState::finishEphemeralHudTalkSessionIfNeeded()
{
    if (talkSurface == TalkSurface::Island || isRecordingHeldTalk() || rivudero().isReviewing() || isTurnWorking())
        return;
    talkSurface = TalkSurface::Island;
    setIsListening(false);
    rivudero().stop();
    localPTT().stop();
    turn().abandon();
    showRest();
    m_app.activity()->setStatusMessage({});
    if (m_app.companion()->showFloatingVessa())
        m_app.companion()->hud()->refocusWhisperField();
}
