/*
 * Connects the voice sessions and the announcer to the app's state. The sessions know only their
 * callbacks, and the functions here turn those into chat lines, status, avatar, lips and the
 * speech gate. Held talk reports through applyHeldTalkState, the announcer through
 * applyAnnouncerState, and both write the same talk status, so each has to respect what the other
 * is doing. A reply that comes while a session is still busy waits in m_lateReply and is tried
 * again at the next change of state.
 */
#include "App/Talk/TalkSessions.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/Realtime/RealtimeWiring.h"
#include "App/Talk/Sessions/LocalPTTPresentation.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Talk/TalkTurn.h"
#include "App/Turn/ChatTurns.h"
#include "Dictation/DictationController.h"
#include "Perf/PerfJourney.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/SpeechSanitizer.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TalkSessions::TalkSessions(AppState &app, TalkState &talk) : gate(*Platform::current().clock), m_app(app), m_talk(talk)
{
    // Only speaking has an animation of its own. Any other activity of the body falls back to the
    // idle loop.
    gate.onBodyActivityChange = [&talk](BodyActivity activity) {
        talk.setAvatarAnim(activity == BodyActivity::Speaking ? u"talking"_s : u"idle_loop"_s);
    };
    wireHeldTalk(localPTT, u"Local PTT voice"_s);
    wireHeldTalk(rivudero, u"Rivudero"_s);
    wireAnnouncer();
}

TalkSessions::~TalkSessions() = default;

// Both held sessions get the same callbacks. The name only marks whose error it is in the activity
// list.
void TalkSessions::wireHeldTalk(HeldTalkSession &session, const QString &name)
{
    session.onStateChange = [this, &session](HeldTalkSession::State state) { applyHeldTalkState(session, state); };
    session.onStatusMessage = [this](const QString &line) { m_talk.showSessionLine(line); };
    session.onError = [this, name](const QString &message) {
        m_app.activity()->pushActivity(ActivityKind::Error, name, BrillhavenSettings::withHotkeys(message));
    };
    session.onUnheard = [this](QString reason) {
        // Must come before withHotkeys, which fills in the placeholder: in the HUD the user has to
        // hold another key.
        if (TalkSurfaces::isInHud(m_app))
            reason.replace("{talk}"_L1, "{hud}"_L1);
        reason = BrillhavenSettings::withHotkeys(reason);
        m_app.activity()->setStatusMessage(reason);
        TalkSurfaces::explain(m_app, reason);
        m_talk.closeIslandAfterAnswer();
    };
    session.onPTTRelease = [this] {
        // The words aren't known yet at the release, so the line is committed empty.
        // onUserTranscript finalizes it later.
        m_talk.turn().commitPTTUserToChatOnRelease({});
        TalkSurfaces::hidePreview(); // it says "Listening…"
    };
    session.onUserTranscript = [this](const QString &text) {
        PerfJourney::begin(PerfJourney::ID::TranscriptInsert, PerfJourney::OpenPolicy::KeepExisting);
        m_talk.turn().finalizePTTUserTranscript(text);
        PerfJourney::end(PerfJourney::ID::TranscriptInsert);
        // An empty transcript means that nothing was said, so a HUD opened just for this talk can
        // go. Otherwise it has to stay for the answer.
        if (text.isEmpty())
            m_talk.finishEphemeralHudTalkSessionIfNeeded();
        else
            m_talk.setLastSaidDebug(text);
    };
    session.onAnswer = [this](const TurnAnswer &answer) {
        m_talk.turn().publishLocalPTTAssistantTranscript(answer);
        ChatTurns::recordAnswer(answer, ChatTurnOrigin::LocalVoice);
    };
    session.onAudioLevel = [this](float level) { m_talk.levels().applySpeechLipLevel(level); };
    session.onMicLevel = [this](float level) { m_talk.levels().applyMicLevel(level); };
    session.onAgentTurn = [this](const QString &text) { return m_talk.turn().rivuderoAgentTurn(text); };
    session.onBeforeSpeech = [this](std::stop_token stop) { return m_talk.untilUserIsQuiet(std::move(stop)); };
    session.onSaid = [this](const TurnAnswer &answer) {
        // Someone who has heard the answer needs less time with it: 5 s when replies are spoken,
        // 20 s when they can only be read.
        const Clock::Duration timeToRead = BrillhavenSettings::spokenRepliesEnabled() ? 5s : 20s;
        // If the speech leaves out part of the answer, no closing is asked for here, so the rest
        // can still be read.
        if (SpeechSanitizer::saysAllOf(answer))
            m_talk.closeIslandAfterAnswer(timeToRead);
    };
    session.onDismissReview = [this] { TalkSurfaces::dismissReview(m_app); };
    session.onTurnComplete = [this] {
        m_talk.finishEphemeralHudTalkSessionIfNeeded();
        m_talk.endHudInput();
    };
}

void TalkSessions::wireAnnouncer()
{
    // Blocked means that the user is recording, in talk or in dictation. Speech would get into the
    // recording.
    announcer.isBlocked = [this] {
        return m_talk.isRecordingHeldTalk() || realtime.pttHolding()
            || DictationController::shared().phase() == DictationPhase::Recording;
    };
    // Waiting covers more than being blocked: a turn that is still being answered also holds the
    // news back.
    announcer.mustWait = [this] { return m_talk.talkTurnBusy() || realtime.isUserSpeaking() || announcer.isBlocked(); };
    // Tried again whenever a talk flag or the dictation phase changes. The connections are queued,
    // so this runs after the code that made the change has finished, not in the midst of it.
    const auto goOn = [this] { announcer.speakWaiting(); };
    QObject::connect(&m_talk, &TalkState::talkFlagsChanged, &m_talk, goOn, Qt::QueuedConnection);
    QObject::connect(&DictationController::shared(), &DictationController::phaseChanged, &m_talk, goOn,
                     Qt::QueuedConnection);
    announcer.onStateChange = [this](AnnouncementSpeaker::State state) { applyAnnouncerState(state); };
    announcer.onStatusMessage = [this](const QString &line) { m_app.activity()->tellNews(line); };
    announcer.onAssistantTranscript = [this](const QString &text) {
        // A text that is already on display only needs its answer marked as ready. Publishing it
        // would show it twice.
        if (m_isShownAlready)
            m_talk.setPttAnswerReady(true);
        else
            m_talk.turn().publishAnnouncement(text);
    };
    // What could not be said is put into the chat, so that it isn't lost.
    announcer.onUnsaid = [this](const QString &text) {
        m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, text, {},
                                             ChatTurnOrigin::Unknown);
    };
    announcer.onAudioLevel = [this](float level) { m_talk.levels().applySpeechLipLevel(level); };
}

// Keeps the reply while the session is busy with an answer that is already shown. If the session
// is busy without one, as after a new press, the reply is dropped. Otherwise it is spoken now,
// provided that a held session is active. An empty text clears a waiting reply.
void TalkSessions::speakLateReply(const QString &spoken)
{
    const bool mustWait = m_talk.talkTurnBusy() && m_talk.pttAnswerReady();
    m_lateReply = mustWait ? spoken : QString();
    if (spoken.isEmpty() || m_talk.talkTurnBusy() || !(localPTT.isActive() || rivudero.isActive()))
        return;
    speakShownReply(spoken, AskedAloud::Yes);
}

void TalkSessions::speakShownReply(const QString &spoken, AskedAloud asked)
{
    // The flag holds for this call alone and falls back by itself, so later news is published as
    // usual.
    const QScopedValueRollback shown(m_isShownAlready, true);
    announcer.speakAnnouncement(spoken, asked);
}

void TalkSessions::show(AgentStatus status, const QString &expression)
{
    m_talk.setStatus(status);
    m_talk.setExpressionEvent(expression);
}

// Applies the effects of a state in a fixed order: leftovers of the last state first, then the
// turn, status and expression, then the gate and, at the end, a waiting reply.
void TalkSessions::applyHeldTalkState(const HeldTalkSession &session, HeldTalkSession::State state)
{
    const LocalPTTPresentation::Effect effect = LocalPTTPresentation::effect(state);
    if (effect.clearCancelArm)
        m_talk.clearCancelConfirmation();
    // A status still on Listening is put to rest first, so that the new state starts from there.
    if (effect.resetIdleWhileListening && m_talk.isListening()) {
        m_talk.setStatus(m_talk.restingStatus());
        gate.enterIdle();
    }
    if (effect.clearAnswerReady)
        m_talk.setPttAnswerReady(false);
    if (session.isReviewing()) // the user may be away
        m_talk.turn().freeChat();
    else if (!session.isAnswering()) // whichever way the last turn ended, nothing of it stays open
        m_talk.turn().abandon();
    if (effect.resetTalkChrome)
        TalkSurfaces::showPreview();
    // Idle is not taken literally: a chat turn may still be running, and then restingStatus gives
    // that turn's status.
    if (effect.status)
        m_talk.setStatus(*effect.status == AgentStatus::Idle ? m_talk.restingStatus() : *effect.status);
    if (!effect.expressionEvent.isEmpty())
        m_talk.setExpressionEvent(effect.expressionEvent.toString());
    // The lips are cleared before or after the gate moves, as the effect demands.
    if (effect.clearLipsBeforeGate)
        m_talk.levels().clearLips();
    gate.apply(effect.gate);
    if (effect.clearLipsBecauseNotSpeaking)
        m_talk.levels().clearLips();
    m_talk.settleSessionLine();
    // Comes last, as it reads the status and the ready flag set above. The exchange empties the
    // member first, so a nested change of state can't speak the reply twice. speakLateReply stores
    // it again if it must wait on.
    speakLateReply(std::exchange(m_lateReply, {}));
}

void TalkSessions::applyAnnouncerState(AnnouncementSpeaker::State state)
{
    // There is no wiring before TalkState::start.
    if (realtimeWiring)
        realtimeWiring->followOtherSpeech();
    if (state == AnnouncementSpeaker::State::Speaking) {
        show(AgentStatus::Speaking, u"speaking"_s);
        return gate.enterSpeaking();
    }
    // The announcer had taken over the status. A live realtime session gets its own state shown
    // again. Otherwise the status goes to rest, but only if it still says Speaking and no held
    // session is answering, since that speech would be the session's.
    if (realtime.isLive()) {
        realtimeWiring->applyRealtimeConnectionState(realtime.state());
    } else if (m_talk.status() == AgentStatus::Speaking && !rivudero.isAnswering() && !localPTT.isAnswering()) {
        show(m_talk.restingStatus(), u"lifecycle:end"_s);
        gate.endSpeakingToward(BodyActivity::Idle);
    }
    m_talk.levels().clearLips();
}
