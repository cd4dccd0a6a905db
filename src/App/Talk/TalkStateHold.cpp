/*
 * Turns a press and its release into a question, for the talk key and for clicks that act like it.
 * While a turn is under way, the press goes to `m_next`, which records the next question;
 * otherwise it chooses a backend and goes to a held session or the realtime one. The release takes
 * the same path, and its length decides whether it sends or was a mere tap. `talkSurface`
 * remembers where the talk began, and a talk from the HUD is closed once its turn is over and no
 * next question is being spoken.
 */
#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandHover.h"
#include "App/Island/IslandState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/NextQuestion.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkPermissions.h"
#include "App/Talk/TalkSessions.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Talk/TalkTurn.h"
#include "Dictation/DictationController.h"
#include "Perf/PerfJourney.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Pending.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Settings/CompanionSettings.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Hearing/AudioCaptureService.h"
#include "Voice/Hearing/DictationPCMWav.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum ActiveVoiceBackend;

constexpr auto oldestHotBrief = 15s;
constexpr auto shortestWord = 500ms; ///< with the time until a press counts as a hold

void TalkState::beginPushToTalk(TalkSurface surface)
{
    // Returns before the reset below, as `isRecordedByClick` needs `m_clickedIn` for as long as
    // the click's recording lasts.
    if (isRecordedByClick())
        return;
    // From here on the recording counts as the key's. For a click, `recordUntilNextClick` sets the
    // value again after this call.
    m_clickedIn.reset();
    if (isPushToTalkTurnInFlight()) { // what is under way stays where it is
        return m_next->begin(surface);
    }
    // A press for the HUD takes the talk over, one for another surface only if no voice input is
    // active.
    if (surface == TalkSurface::Hud || !voiceInputActive())
        talkSurface = surface;

    PerfJourney::begin(PerfJourney::ID::TalkArm, PerfJourney::OpenPolicy::KeepExisting);
    if (OnboardingCoordinator &setup = OnboardingCoordinator::shared(); setup.isPresented()) {
        // The setup's drills run in the real island.
        m_app.companion()->applyShowCompanionPortrait(true);
        setup.showWindow();
    }
    if (isHoldToTalk())
        PerfSignposts::interval("ptt.begin", [this] { beginPushToTalkMain(); });
    else
        toggleListening();
    PerfJourney::end(PerfJourney::ID::TalkArm);
}

void TalkState::askRecorded(const QString &wavPath, const QDateTime &saidAt)
{
    setPttAnswerReady(false);
    if (HeldTalkSession *session = heldTalk()) {
        session->hearRecording(wavPath);
        return turn().noteSaidAt(saidAt);
    }
    // Takes the path by value, as it runs in the background. The file is removed before the result
    // is checked, so an unreadable one goes too.
    const auto read = [wavPath] {
        const auto file = Files::read(wavPath);
        AudioCaptureService::removeRecording(wavPath);
        return file ? DictationPCMWav::decode(*file) : std::nullopt;
    };
    // Keeps `isTurnOver` false while the file is read, so that the next question goes on waiting.
    m_isReadingQuestion = true;
    Background::run(this, read, [this](const std::optional<DictationPCMWav::Decoded> &sound) {
        // Fires on every way out, after the flag below is cleared, so that whoever listens to the
        // signal reads the new state.
        const auto done = qScopeGuard([this] { Q_EMIT talkFlagsChanged(); });
        m_isReadingQuestion = false;
        // The session was not asked when the reading began, and it may have ended since.
        if (!realtime().isLive())
            return showSessionLine(realtime().reasonOfEnd());
        if (!sound)
            return m_app.activity()->setStatusMessage(u"Your question can't be read — ask again"_s);
        if (realtime().takesRecording()) // else the chat would wait for an answer that never comes
            turn().commitPTTUserToChatOnRelease({});
        realtime().ask(sound->samples, sound->sampleRate);
    });
}

QCoro::Task<> TalkState::untilUserIsQuiet(std::stop_token stop)
{
    // A signal says only that something has changed, so both loops test their condition again
    // after each one.
    const DictationController &dictation = DictationController::shared();
    while (!stop.stop_requested() && dictation.phase() == DictationPhase::Recording)
        co_await nextSignal(&dictation, &DictationController::phaseChanged, stop);
    // Copied before the wait and tested ahead of `m_next`, so that a stopped scope ends the loop
    // before that is touched.
    const std::stop_token life = m_life.token();
    while (!stop.stop_requested() && !life.stop_requested() && m_next->isBeingSpoken())
        co_await nextSignal(this, &TalkState::talkFlagsChanged, stop);
}

void TalkState::beginPushToTalkMain()
{
    clearCancelConfirmation();
    // Read before the closing is cancelled. An island that was about to close counts as closed, so
    // a press that comes to nothing lets it close again.
    const bool opensIsland = !m_app.island()->isExpanded() || m_islandClosing.isWaiting();
    // Read before the announcer is interrupted and sessions are stopped, as either may end the
    // answer.
    const bool interruptsAnswer = isSpeakingAnswer();
    m_islandClosing.cancel();

    ActivityState &activity = *m_app.activity();
    stopVoicePreview(); // else the microphone would hear it
    announcer().interrupt();
    const ActiveVoiceBackend next = ActiveVoiceBackends::resolve(BrillhavenSettings::rivuderoEngine(), realtimeReady());
    if (next != backend()) {
        // The surface is put aside while the sessions stop: should their end lead to
        // `finishEphemeralHudTalkSessionIfNeeded`, that finds an island talk and returns, instead
        // of closing the HUD talk that is just beginning.
        const TalkSurface surface = std::exchange(talkSurface, TalkSurface::Island);
        stopSessions(); // the former one may still be speaking
        talkSurface = surface;
    }
    // Must follow `stopSessions`, which resets it.
    m_capturedPTTBackend = next;
    setPttAnswerReady(false);
    const bool hasMicrophone = TalkPermissions::ensureForPress(activity);
    if (!isListening()) {
        setIsListening(true);
        activity.pushActivity(ActivityKind::Voice, u"Rivudero PTT"_s);
    }
    m_app.sessions()->hotBriefCache().refreshIfStale(oldestHotBrief, u"ptt-begin");
    setPartialTranscript({});

    if (HeldTalkSession *session = heldTalk()) {
        if (next == LocalPTT && !session->isActive())
            armLocalPTTSession();
        session->beginPushToTalk();
        if (!hasMicrophone && !session->pttHolding())
            activity.setStatusMessage(u"No microphone found"_s);
    } else if (realtime().isLive()) {
        realtime().beginPushToTalk();
        Q_EMIT talkFlagsChanged();
    } else {
        realtime().start(GPTRealtimeSession::ConversationMode::PushToTalk);
        if (realtime().isLive()) // it hears nothing before it is connected, and half a question can mean another one
            m_next->begin(talkSurface);
    }
    TalkSurfaces::raise(m_app);
    // Only arms the closing: after 20 seconds if an answer was cut off, after 5 if the press
    // opened the island. `endPushToTalk` cancels it for a real question, while a tap returns
    // before that and leaves it running.
    if (interruptsAnswer) // unless the press becomes a question
        closeIslandAfterAnswer(toReadTheRest);
    else if (opensIsland)
        closeIslandAfterAnswer();
}

void TalkState::endPushToTalk(std::optional<std::chrono::duration<double>> held)
{
    // In a conversation the press has toggled the talk already, so the release has nothing to
    // send.
    if (!isHoldToTalk()) {
        talkSurface = TalkSurface::Island;
        return;
    }
    // A hold of 400 ms is a tap, one of 600 ms is sent. A click passes no time, so its recording
    // is sent whatever its length.
    if (held && *held < shortestWord)
        return endTap();
    KeyFocus::shared().noteRequest();
    m_islandClosing.cancel();
    // Asked before the session, which is still busy with the former question and must not take
    // this release for its own.
    if (m_next->isBeingSpoken())
        return m_next->end();
    HeldTalkSession *session = heldTalk();
    if (!session)
        return endRealtimeHold();
    session->endPushToTalk();
    finishEphemeralHudTalkSessionIfNeeded();
}

/// The press has silenced the voice already.
void TalkState::endTap()
{
    if (isRecordedByClick())
        return;
    // The turn went on while this press recorded, so the tap is meant for the turn: the snippet is
    // dropped, and the tap asks or confirms the cancel.
    if (m_next->isBeingSpoken()) {
        m_next->discard();
        return handleProcessingCancelTap();
    }
    if (HeldTalkSession *session = heldTalk(); !session) {
        realtime().discardPushToTalk();
        Q_EMIT talkFlagsChanged();
    } else if (session->pttHolding()) {
        session->discardPushToTalk(HeldTalkSession::readyLine);
    }
    finishEphemeralHudTalkSessionIfNeeded();
}

void TalkState::endRealtimeHold()
{
    GPTRealtimeSession &session = realtime();
    // While it connects, the session sends nothing.
    if (session.pttHolding() && session.isLive() && session.state() != GPTRealtimeSession::State::Connecting)
        turn().commitPTTUserToChatOnRelease(partialTranscript());
    session.endPushToTalk();
    // While the chat is busy, the surface is kept for the answer.
    if (!m_app.chat()->isChatBusy())
        talkSurface = TalkSurface::Island;
    Q_EMIT talkFlagsChanged();
}

void TalkState::discardPushToTalk()
{
    // Drops only the recording of the next question; the turn under way goes on.
    if (m_next->isBeingSpoken()) {
        m_next->discard();
        return m_app.activity()->setStatusMessage(
            BrillhavenSettings::withHotkeys(u"Cancelled — hold {talk} · Esc cancels"));
    }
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
                          u"Esc or chord — not sent to "_s + VessaPersonality::currentName());
    finishEphemeralHudTalkSessionIfNeeded();
}

void TalkState::endHudInput()
{
    if (talkSurface == TalkSurface::Hud)
        talkSurface = TalkSurface::HudFinishing;
}

void TalkState::closeIslandAfterAnswer(Clock::Duration timeToRead)
{
    if (TalkSurfaces::isInHud(m_app))
        return;
    // Looks again after the same time while the talk keeps the island open: with 5 seconds, every
    // 5 seconds until it lets go.
    m_islandClosing.start(*Platform::current().clock, timeToRead, [this, timeToRead] {
        IslandState &island = *m_app.island();
        if (island.talkKeepsIslandOpen())
            return closeIslandAfterAnswer(timeToRead);
        auto reasons = island.collapseGuards();
        // Changes only this copy. Waiting for the user's first use is what this closing is meant
        // to end; the other guards and an unsent draft still keep the island open.
        reasons.holdUntilEngaged = false;
        if (reasons.holdsAgainstHoverLeave() || !m_app.chat()->chatInputDraft().isEmpty())
            return;
        island.noteEngagement();
        island.hover().armHoverLeaveWatch(); // an island beneath the pointer stays open
    });
}

void TalkState::finishEphemeralHudTalkSessionIfNeeded()
{
    if (talkSurface == TalkSurface::Island || m_next->isBeingSpoken() || !isTurnOver())
        return;
    // Set before the sessions stop, so that a nested call returns at the check above.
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
