#include "App/AppState.h"

#include "App/Activity/ActivityState.h"
#include "App/Brain/BrainState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"

AppState::AppState()
    : m_activity(std::make_unique<ActivityState>()),
      m_island(std::make_unique<IslandState>(*this)),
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
