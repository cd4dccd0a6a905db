#include "App/Hotkeys/EscapeKey.h"

#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Platform/Facilities/Keys.h"

EscapeKey::EscapeKey(AppState &app, Keys &keys) : m_app(app), m_keys(keys)
{
    connect(&keys, &Keys::keyEvent, this, &EscapeKey::handle);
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

/// Whoever cancels a talk with it does not want to close a dialog or leave an editor's mode besides.
void EscapeKey::keepWhileOfUse()
{
    const TalkState &talk = *m_app.talk();
    const bool isOfUse = isDictating() || talk.voiceInputActive() || talk.isPushToTalkTurnInFlight()
        || talk.status() == AgentStatus::Speaking;
    if (std::exchange(m_isKept, isOfUse) != isOfUse)
        m_keys.keep(this, isOfUse ? QList{Key::escape} : QList<KeyCode>());
}

void EscapeKey::handle(KeyEvent &event)
{
    if (!event.isEscape() || event.isRepeat)
        return;
    TalkState &talk = *m_app.talk();
    if (isDictating())
        DictationController::shared().cancelDictation();
    else if (talk.status() == AgentStatus::Speaking && !talk.isPushToTalkTurnInFlight())
        talk.silence();
    else
        return;
    event.isSwallowed = true;
}
