#include "App/Hotkeys/EscapeKey.h"

#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Platform/Facilities/Keys.h"

EscapeKey::EscapeKey(AppState &app, Keys &keys) : m_app(app)
{
    connect(&keys, &Keys::keyEvent, this, &EscapeKey::handle);
}

void EscapeKey::handle(KeyEvent &event)
{
    if (!event.isEscape() || event.isRepeat)
        return;
    TalkState &talk = *m_app.talk();
    DictationController &dictation = DictationController::shared();
    if (dictation.phase() != DictationPhase::Idle && !dictation.isAwaitingApproval())
        dictation.cancelDictation();
    else if (talk.status() == AgentStatus::Speaking && !talk.isPushToTalkTurnInFlight())
        talk.silence();
    else
        return;
    event.isSwallowed = true;
}
