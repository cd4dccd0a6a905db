/*
 * Decides from the state of dictation, talk and the open conversation whether Escape has something
 * to end here, and takes the key from other programs just for that time. State changes and
 * modifier events lead to a recomputation, which stores whether the key is kept and when speech
 * last ended. An Escape press then ends at most one thing and is marked as swallowed.
 */
#include "App/Hotkeys/EscapeKey.h"

#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"
#include "Voice/Realtime/GPTRealtimeSession.h"

#include <QGuiApplication>

using namespace std::chrono_literals;

EscapeKey::EscapeKey(AppState &app, Keys &keys) : m_app(app), m_keys(keys)
{
    connect(&keys, &Keys::keyEvent, this, &EscapeKey::handle);
    // The three dictation signals match the three values that isDictating() reads, so the key is
    // kept or given back as soon as one of them changes.
    const DictationController &dictation = DictationController::shared();
    connect(&dictation, &DictationController::phaseChanged, this, &EscapeKey::keepWhileOfUse);
    connect(&dictation, &DictationController::hasUserTypedChanged, this, &EscapeKey::keepWhileOfUse);
    connect(&dictation, &DictationController::isAwaitingApprovalChanged, this, &EscapeKey::keepWhileOfUse);
    connect(app.talk(), &TalkState::talkFlagsChanged, this, &EscapeKey::keepWhileOfUse);
}

static bool isDictating()
{
    const DictationController &dictation = DictationController::shared();
    return dictation.phase() != DictationPhase::Idle && !dictation.isAwaitingApproval() && !dictation.hasUserTyped();
}

/// While Escape can end something here, the program in front doesn't get it: it might close a dialog there besides.
void EscapeKey::keepWhileOfUse()
{
    const TalkState &talk = *m_app.talk();
    const bool isSpeaking = talk.status() == AgentStatus::Speaking;
    // The exchange stores the new state and returns the old one, so the time is taken just once,
    // at the change from speaking to not speaking.
    if (std::exchange(m_isSpeaking, isSpeaking) && !isSpeaking)
        m_silentSince = Platform::current().clock->elapsed();
    const bool mayPressAgain = m_isKept && m_keys.modifiers() & Modifier::option; // in GNOME it changes the window
    const bool isOfUse = isDictating() || (talk.voiceInputActive() && !isConversationOpen())
        || talk.isPushToTalkTurnInFlight() || isSpeaking || mayPressAgain;
    // Keys is told only when the answer changes; an empty list gives Escape back.
    if (std::exchange(m_isKept, isOfUse) != isOfUse)
        m_keys.keep(this, isOfUse ? QList{Key::escape} : QList<KeyCode>());
}

bool EscapeKey::isConversationOpen() const
{
    const GPTRealtimeSession &session = m_app.talk()->realtime();
    return session.isLive() && session.conversationMode() == GPTRealtimeSession::ConversationMode::FullDuplex;
}

/// A press just after the answer's last word, or a second one, was meant to silence the answer, not to end the conversation.
bool EscapeKey::hasJustBeenSilenced() const
{
    // If speech ended at 10.0 s, a press at 10.6 s is swallowed without further action, and one at
    // 11.2 s passes.
    return isConversationOpen() && m_silentSince && Platform::current().clock->elapsed() - *m_silentSince < 1s;
}

bool EscapeKey::belongsToProgram() const
{
    // focusWindow() is null when none of this program's windows has the focus.
    return isConversationOpen() && !m_isKept && !QGuiApplication::focusWindow();
}

void EscapeKey::handle(KeyEvent &event)
{
    // The Option key's part in keeping Escape has no signal of its own, so modifier events
    // recompute it.
    if (event.kind == KeyEvent::Kind::FlagsChanged)
        keepWhileOfUse();
    if (!event.isEscape() || event.isRepeat)
        return;
    TalkState &talk = *m_app.talk();
    // The order is the priority: a dictation goes before a recording started by click, and that
    // before a spoken answer. Speech during a push-to-talk turn is left to the hotkey monitor,
    // whose machine cancels the turn.
    if (isDictating())
        DictationController::shared().cancelDictation();
    else if (talk.isRecordedByClick())
        talk.discardPushToTalk();
    else if (talk.status() == AgentStatus::Speaking && !talk.isPushToTalkTurnInFlight())
        talk.silence();
    else if (!hasJustBeenSilenced())
        return;
    event.isSwallowed = true;
}
