#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkTurn.h"
#include "App/Talk/VoiceChoices.h"
#include "Perf/PerfJourney.h"

// Stand-in: there is no voice session yet that could record or answer.
class TalkSessions
{
};

TalkState::TalkState(AppState &app)
    : m_app(app),
      m_turn(std::make_unique<TalkTurn>(app)),
      m_levels(std::make_unique<TalkLevels>(app)),
      m_voice(std::make_unique<VoiceChoices>(app))
{
}
TalkState::~TalkState() = default;
void TalkState::endPushToTalk() {}
void TalkState::discardPushToTalk() {}
void TalkState::handleProcessingCancelTap() {}
void TalkState::hardCancelTalk() {}
void TalkState::toggleHudTalkMic()
{
    toggleListening();
}
bool TalkState::voiceInputActive() const
{
    return false;
}
bool TalkState::isRecordingHeldTalk() const
{
    return false;
}
bool TalkState::isPushToTalkTurnInFlight() const
{
    return false;
}
bool TalkState::isVoiceSessionLive() const
{
    return false;
}
bool TalkState::talkTurnBusy() const
{
    return false;
}
void TalkState::speakAnnouncement(const QString &) {}
void TalkState::stopVoicePreview()
{
    setVoicePreviewPlaying({});
}

AgentStatus TalkState::islandActivityStatus() const
{
    return status() == AgentStatus::Listening && !voiceInputActive() ? AgentStatus::Idle : status();
}

bool TalkState::talkShowsStop() const
{
    const bool isAnswering = isPushToTalkTurnInFlight() || status() == AgentStatus::Speaking;
    const bool listensOpenly =
        isListening() && m_app.presentation()->voiceBackend() != BrillhavenSettings::VoiceBackend::Rivudero;
    return voiceInputActive() || (isAnswering && !pttAnswerReady()) || listensOpenly;
}

void TalkState::toggleListening()
{
    m_app.activity()->setStatusMessage(QStringLiteral("Talk isn't available yet"));
}

void TalkState::beginPushToTalk()
{
    PerfJourney::end(PerfJourney::ID::TalkArm);
    toggleListening();
}

#include "moc_TalkState.cpp"
