#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "Perf/PerfJourney.h"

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
