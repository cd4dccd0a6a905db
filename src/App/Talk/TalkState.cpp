/*
 * Holds what the rest of the app asks about talk: which backend is in use, what phase a turn is
 * in, and whether speech may start or has to stop. The sessions live in TalkSessions and write the
 * status, while the questions here are answered afresh from the sessions' own state. start must
 * run once the app's other states exist, as it builds the realtime wiring and follows the island,
 * the HUD and the screen lock. The avatar's animation is also set here, with a celebration that
 * guards itself against being replaced.
 */
#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/NextQuestion.h"
#include "App/Talk/Realtime/RealtimeWiring.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkSessions.h"
#include "App/Talk/TalkTurn.h"
#include "App/Talk/VoiceChoices.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Speaking/VoicePreviewPlayer.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TalkState::TalkState(AppState &app)
    : m_app(app),
      m_sessionLine(*app.activity()),
      m_cancelHint(*app.activity()),
      m_turn(std::make_unique<TalkTurn>(app)),
      m_levels(std::make_unique<TalkLevels>(app)),
      m_voice(std::make_unique<VoiceChoices>(app)),
      m_next(std::make_unique<NextQuestion>(app, *this)),
      m_sessions(std::make_unique<TalkSessions>(app, *this))
{
    // A session writes the status with each change of its own state.
    for (const auto change :
         {&TalkState::statusChanged, &TalkState::isListeningChanged, &TalkState::pttAnswerReadyChanged})
        connect(this, change, this, &TalkState::talkFlagsChanged);
}

TalkState::~TalkState() = default;

LocalPTTVoiceSession &TalkState::localPTT() const
{
    return m_sessions->localPTT;
}

RivuderoSession &TalkState::rivudero() const
{
    return m_sessions->rivudero;
}

GPTRealtimeSession &TalkState::realtime() const
{
    return m_sessions->realtime;
}

RealtimeWiring *TalkState::realtimeWiring() const
{
    return m_sessions->realtimeWiring.get();
}

// News may start only if no realtime conversation is open and the announcer has nothing in hand.
bool TalkState::isFreeToAnnounce() const
{
    return !realtime().isLive() && announcer().state() == AnnouncementSpeaker::State::Idle;
}

MacActionResult TalkState::configureZuveZurez(const std::optional<QString> &ttsProfile,
                                              const std::optional<QString> &ttsEndpoint,
                                              const std::optional<QString> &voiceBackend,
                                              const std::optional<QString> &animeVoiceRef)
{
    return m_voice->configureZuveZurez(ttsProfile, ttsEndpoint, voiceBackend, animeVoiceRef);
}

AnnouncementSpeaker &TalkState::announcer() const
{
    return m_sessions->announcer;
}

SpeechActivityGate &TalkState::speechActivityGate() const
{
    return m_sessions->gate;
}

void TalkState::start()
{
    // Built here and not in the constructor, so realtimeWiring() is null until then.
    m_sessions->realtimeWiring = std::make_unique<RealtimeWiring>(m_app);
    applyStartupVoicePresentation();
    connect(m_app.island(), &IslandState::surfaceChanged, this, &TalkState::dropIfUnseen);
    connect(m_app.companion()->hud(), &CompanionHudController::isExpandedChanged, this, &TalkState::dropIfUnseen);
    // Locking the screen silences speech and closes the microphone; unlocking brings nothing back.
    connect(&ScreenLock::shared(), &ScreenLock::changed, this, [this] {
        if (!ScreenLock::shared().isOn())
            return;
        silence();
        if (!freeMicrophone())
            endPushToTalk(); // the answer will stand in the chat
        // A realtime session that is still waiting to start counts too, or it would open behind
        // the locked screen.
        if (realtime().isLive() || m_realtimeStart.isWaiting())
            stopListening(Minimize::No);
    });
}

void TalkState::applyStartupVoicePresentation()
{
    const CompanionState &companion = *m_app.companion();
    log(u"[Avatar] style=%1 model=%2"_s.arg(Cases::rawValue(companion.avatarStyle()), companion.avatarModel()));
    setStatus(AgentStatus::Idle);
    const QString hint = BrillhavenSettings::withHotkeys(u"Hold {talk} to talk");
    const bool isKeyHeard = !qEnvironmentVariableIsSet("WAYLAND_DISPLAY"); // there only by X11 programs
    // The hint is shown only if talk is by holding and the key can be heard. Otherwise the line is
    // cleared, not left with a promise that fails.
    m_app.activity()->setStatusMessage(isHoldToTalk() && isKeyHeard ? hint : QString());
    setAvatarAnim(u"idle_loop"_s);
    m_app.activity()->pushActivity(
        ActivityKind::Lifecycle, u"Brillhaven ready"_s,
        u"Voice: %1 · face: 3D %2 · %3"_s.arg(VoiceChoices::title(BrillhavenSettings::voiceBackend()),
                                              companion.avatarModel(), VessaPersonality::tagline()));
}

// Waiting questions go first, so that none begins to speak while the sessions are being stopped.
void TalkState::stop()
{
    m_next->dropAll();
    stopVoicePreview();
    if (isVoiceSessionLive())
        stopSessions();
}

void TalkState::stopVoicePreview()
{
    VoicePreviewPlayer::shared().stop();
    setVoicePreviewPlaying({});
}

void TalkState::speakAnnouncement(const QString &text)
{
    announcer().speakAnnouncement(text);
}

// The announcer uses the same Speaking status for its news, so its speech has to be ruled out.
bool TalkState::isSpeakingAnswer() const
{
    return status() == AgentStatus::Speaking && announcer().state() != AnnouncementSpeaker::State::Speaking;
}

void TalkState::silence(Clock::Duration timeToRead)
{
    // Must be read first: the calls below end the speech and with it the status that this depends
    // on.
    const bool hasInterrupted = isSpeakingAnswer();
    stopVoicePreview();
    announcer().cancel();
    localPTT().silence();
    rivudero().silence();
    realtime().silence();
    // Only an answer that was cut off needs time to be read. Stopping a preview or some news
    // leaves the island alone.
    if (hasInterrupted)
        closeIslandAfterAnswer(timeToRead);
}

// The chat turn's status is noted even when it can't be shown, so that restingStatus can bring it
// up once the voice is done.
void TalkState::showTurnStatus(AgentStatus status)
{
    m_turnStatus = status;
    // The status alone is not enough. Speaking with no busy turn or announcer behind it is a
    // leftover and may be overwritten.
    const bool isSpeaking = this->status() == AgentStatus::Speaking
        && (talkTurnBusy() || announcer().state() == AnnouncementSpeaker::State::Speaking);
    if (!isSpeaking && !isRecordingHeldTalk() && !realtime().pttHolding())
        setStatus(status);
}

// What to show when no voice needs the status. The noted status counts only while a chat turn is
// running, so an old one can't come back later.
AgentStatus TalkState::restingStatus() const
{
    return m_app.chat()->turns().isRunning() ? m_turnStatus : AgentStatus::Idle;
}

void TalkState::speakShownReply(const QString &spoken)
{
    if (localPTT().isAnswering() || rivudero().isAnswering()) // one voice at a time
        m_sessions->speakLateReply(spoken);
    else
        m_sessions->speakShownReply(spoken);
}

void TalkState::speakLateReply(const QString &spoken)
{
    m_sessions->speakLateReply(spoken);
}

bool TalkState::isHoldToTalk() const
{
    return BrillhavenSettings::voiceBackend() == BrillhavenSettings::VoiceBackend::Rivudero;
}

// A backend captured for a press wins over the settings, so that changing them midway can't send
// the release to another session.
ActiveVoiceBackend TalkState::backend() const
{
    return m_capturedPTTBackend.value_or(
        ActiveVoiceBackends::resolve(BrillhavenSettings::rivuderoEngine(), realtimeReady()));
}

// Listening without an open microphone is shown as idle.
AgentStatus TalkState::islandActivityStatus() const
{
    return status() == AgentStatus::Listening && !voiceInputActive() ? AgentStatus::Idle : status();
}

// Null when the realtime backend is in use, which is no held session. Callers must check.
HeldTalkSession *TalkState::heldTalk() const
{
    switch (backend()) {
    case ActiveVoiceBackend::LocalPTT: return &localPTT();
    case ActiveVoiceBackend::Rivudero: return &rivudero();
    case ActiveVoiceBackend::RealtimeS2S: break;
    }
    return nullptr;
}

// A next question being spoken counts as a recording here, so the announcer and the turn status
// keep off it too.
bool TalkState::isRecordingHeldTalk() const
{
    return localPTT().pttHolding() || rivudero().pttHolding() || m_next->isBeingSpoken();
}

bool TalkState::voiceInputActive() const
{
    // Outside hold-to-talk, listening itself means an open microphone. With hold-to-talk, only a
    // held key does.
    const bool listensOpenly =
        isListening() && m_app.presentation()->voiceBackend() != BrillhavenSettings::VoiceBackend::Rivudero;
    return isRecordingHeldTalk() || realtime().pttHolding() || listensOpenly;
}

// Stop and send exclude each other: while a held recording runs, the button sends. Once the answer
// is ready, only speech or an open microphone outside hold-to-talk could call for a stop, and the
// ready flag rules out the speech.
bool TalkState::talkShowsStop() const
{
    const bool isAnswering = isPushToTalkTurnInFlight() || status() == AgentStatus::Speaking;
    return !talkSends() && (voiceInputActive() || (isAnswering && !pttAnswerReady()));
}

bool TalkState::talkSends() const
{
    return isHoldToTalk() && voiceInputActive();
}

TalkState::Phase TalkState::phase() const
{
    using enum Phase;
    // The held sessions are asked before the realtime one. Within a session, review goes before
    // recording and answering, so a review is reported even if another flag is set as well.
    for (const HeldTalkSession *session : std::initializer_list<const HeldTalkSession *>{&localPTT(), &rivudero()}) {
        if (session->isReviewing())
            return Reviewing;
        if (session->pttHolding())
            return Recording;
        if (session->isAnswering())
            return Answering;
    }
    if (realtime().pttHolding())
        return Recording;
    switch (realtime().state()) {
    case GPTRealtimeSession::State::Connecting: return Connecting;
    case GPTRealtimeSession::State::Thinking:
    case GPTRealtimeSession::State::Speaking: return Answering;
    default: return Rest;
    }
}

// True from the connecting on until an answer is on display. Recording and review don't count, as
// no answer is due yet.
bool TalkState::isPushToTalkTurnInFlight() const
{
    const bool isAnswerDue = phase() == Phase::Connecting || phase() == Phase::Answering;
    return isHoldToTalk() && isAnswerDue && !pttAnswerReady();
}

bool TalkState::isVoiceSessionLive() const
{
    return isListening() || realtime().isLive() || localPTT().isActive() || rivudero().isActive()
        || announcer().state() == AnnouncementSpeaker::State::Speaking;
}

bool TalkState::talkTurnBusy() const
{
    // Depends on the order of the Phase values: Recording and all that follow it count as busy. A
    // new phase must be put on the right side of it.
    return phase() >= Phase::Recording || m_next->isBeingSpoken();
}

constexpr auto celebration = "celebrate"_L1;
constexpr auto celebrationTime = 4800ms;

/// The time makes it a new value for the avatar, which then plays it again.
static QString stamped(const QString &animation)
{
    return animation + u'#' + QString::number(Platform::current().clock->now().toMSecsSinceEpoch());
}

// Leaves a running celebration alone unless forced, and even force doesn't start a second one over
// it. A wave gets a fresh stamp, so waving twice in a row plays twice.
void TalkState::setAvatarAnim(const QString &name, Force force)
{
    // Drops an old stamp: "waving#17" gives "waving". If nothing but the sign is there, the name
    // is used as it is.
    const QString base = name.split(u'#', Qt::SkipEmptyParts).value(0, name);
    const bool isCelebrating = avatarAnim().startsWith(celebration);
    if (isCelebrating && (base == celebration || force == Force::No))
        return;
    if (base == celebration)
        celebrate();
    else
        writeAvatarAnim(base == "waving"_L1 ? stamped(base) : base);
}

// Writes the animation directly, since setAvatarAnim would turn the change away while the
// celebration lasts.
void TalkState::celebrate()
{
    m_app.island()->open(IslandState::Opening::Result);
    writeAvatarAnim(stamped(celebration));
    m_celebrateClearTask.start(*Platform::current().clock, celebrationTime, [this] {
        // A forced animation may have taken over within the 4.8 s, and the idle loop must not cut
        // that off.
        if (avatarAnim().startsWith(celebration))
            writeAvatarAnim(u"idle_loop"_s);
    });
}

// Needs spoken replies on and silent work off. A text of blanks alone is dropped, so it takes no
// turn with the announcer.
void TalkState::announceIfAllowed(const QString &text)
{
    const QString line = text.trimmed();
    const bool isWanted = BrillhavenSettings::spokenRepliesEnabled() && !BrillhavenSettings::silentWorkMode();
    if (isWanted && !line.isEmpty())
        announcer().speakNext(line);
}

#include "moc_TalkState.cpp"
