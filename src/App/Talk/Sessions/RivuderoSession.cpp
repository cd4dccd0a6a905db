#include "App/Talk/Sessions/RivuderoSession.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Talk/TalkReview.h"
#include "Platform/Platform.h"
#include "Voice/Hearing/VoiceCommandEngine.h"

RivuderoSession::RivuderoSession() = default;
RivuderoSession::~RivuderoSession() = default;

void RivuderoSession::enter(State state, QStringView statusLine)
{
    m_state = state;
    onStateChange(state);
    if (!statusLine.isEmpty())
        onStatusMessage(statusLine.toString());
}

void RivuderoSession::beginPushToTalk()
{
    if (!m_stt) {
        m_stt = std::make_unique<VoiceCommandEngine>(Platform::current(), warmTalkSTT);
        m_stt->onMicLevel = [this](float level) { onMicLevel(level); };
        m_stt->onError = [this](const QString &message) { onError(message); };
    }
    DictationController &dictation = DictationController::shared();
    dictation.review().tutorialTalkTurn = dictation.wizard().isTalkConfirmDrillActive();
    abandonTurn();
    m_isActive = true;
    enter(State::Recording, u"Hold to talk — release when done");
    m_stt->beginPushToTalk();
    warmConnections();
}

void RivuderoSession::endPushToTalk()
{
    if (m_state != State::Recording)
        return;
    Recording recording = m_stt->releaseListening();
    m_stt->clearRecording(); // the file is the turn's alone, and a newer press is safe from it
    onMicLevel(0);
    onPTTRelease();
    enter(State::Thinking, u"Transcribing…");
    hear(std::move(recording), m_turn.token());
}

void RivuderoSession::cancelInFlightTurn()
{
    abandonTurn();
    enter(State::Idle, m_isActive ? cancelledLine : QStringView());
}

void RivuderoSession::stop()
{
    if (!std::exchange(m_isActive, false))
        return;
    abandonTurn();
    enter(State::Idle);
}

void RivuderoSession::abandonTurn()
{
    m_turn.stop();
    if (m_stt) {
        m_stt->stopCapture();
        m_stt->clearRecording();
    }
    if (std::exchange(m_isReviewing, false))
        DictationController::shared().review().cancelApproval();
    onAudioLevel(0);
}
