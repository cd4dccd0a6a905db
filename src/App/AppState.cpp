#include "App/AppState.h"

#include "App/BrainState.h"
#include "App/ChatState.h"
#include "App/CompanionState.h"
#include "App/DelegationState.h"
#include "App/HealthState.h"
#include "App/IslandState.h"
#include "App/MailState.h"
#include "App/PresentationState.h"
#include "App/QuotaState.h"
#include "App/SessionsState.h"
#include "App/TalkState.h"

AppState::AppState()
    : m_island(std::make_unique<IslandState>(*this)),
      m_talk(std::make_unique<TalkState>(*this)),
      m_chat(std::make_unique<ChatState>(*this)),
      m_delegation(std::make_unique<DelegationState>(*this)),
      m_brain(std::make_unique<BrainState>(*this)),
      m_sessions(std::make_unique<SessionsState>(*this)),
      m_quotas(std::make_unique<QuotaState>(*this)),
      m_companion(std::make_unique<CompanionState>(*this)),
      m_presentation(std::make_unique<PresentationState>(*this)),
      m_health(std::make_unique<HealthState>(*this)),
      m_mail(std::make_unique<MailState>(*this))
{
}

AppState::~AppState() = default;

#include "moc_AppState.cpp"
