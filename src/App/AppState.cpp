/*
 * Makes the topic objects in a fixed order and destroys them in the reverse one, so that a topic
 * can rely on those made before it.
 */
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

template<typename Topic, typename... Arguments>
Topic *AppState::make(Arguments &...arguments)
{
    auto *topic = new Topic(arguments...);
    m_topics.emplace_back(topic);
    return topic;
}

AppState::AppState()
{
    // The order matters, because a topic gets the state while it is partly filled: the constructor
    // of ChatState finds talk() set, but brain() still null.
    m_activity = make<ActivityState>();
    m_island = make<IslandState>(*this);
    m_talk = make<TalkState>(*this);
    m_chat = make<ChatState>(*this);
    m_delegation = make<DelegationState>(*this);
    m_brain = make<BrainState>(*this);
    m_sessions = make<SessionsState>(*this);
    m_quotas = make<QuotaState>(*this);
    m_companion = make<CompanionState>(*this);
    m_presentation = make<PresentationState>(*this);
    m_health = make<HealthState>(*this);
    m_mail = make<MailState>(*this);
}

AppState::~AppState()
{
    // The standard doesn't say in which order a vector destroys its elements, so they are removed
    // one by one.
    while (!m_topics.empty()) // the newest first
        m_topics.pop_back();
}

#include "moc_AppState.cpp"
