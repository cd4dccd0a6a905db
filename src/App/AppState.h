#pragma once

#include <QObject>

#include <memory>

Q_MOC_INCLUDE("App/Activity/ActivityState.h")
Q_MOC_INCLUDE("App/Island/IslandState.h")
Q_MOC_INCLUDE("App/Talk/TalkState.h")
Q_MOC_INCLUDE("App/Chat/ChatState.h")
Q_MOC_INCLUDE("App/Delegation/DelegationState.h")
Q_MOC_INCLUDE("App/Brain/BrainState.h")
Q_MOC_INCLUDE("App/Sessions/SessionsState.h")
Q_MOC_INCLUDE("App/Quotas/QuotaState.h")
Q_MOC_INCLUDE("App/Companion/CompanionState.h")
Q_MOC_INCLUDE("App/Presentation/PresentationState.h")
Q_MOC_INCLUDE("App/Health/HealthState.h")
Q_MOC_INCLUDE("App/Mail/MailState.h")
class ActivityState;
class BrainState;
class ChatState;
class CompanionState;
class DelegationState;
class HealthState;
class IslandState;
class MailState;
class PresentationState;
class QuotaState;
class SessionsState;
class TalkState;

/// The state that all windows and services share, one object for each topic.
class AppState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(ActivityState *activity READ activity CONSTANT)
    Q_PROPERTY(IslandState *island READ island CONSTANT)
    Q_PROPERTY(TalkState *talk READ talk CONSTANT)
    Q_PROPERTY(ChatState *chat READ chat CONSTANT)
    Q_PROPERTY(DelegationState *delegation READ delegation CONSTANT)
    Q_PROPERTY(BrainState *brain READ brain CONSTANT)
    Q_PROPERTY(SessionsState *sessions READ sessions CONSTANT)
    Q_PROPERTY(QuotaState *quotas READ quotas CONSTANT)
    Q_PROPERTY(CompanionState *companion READ companion CONSTANT)
    Q_PROPERTY(PresentationState *presentation READ presentation CONSTANT)
    Q_PROPERTY(HealthState *health READ health CONSTANT)
    Q_PROPERTY(MailState *mail READ mail CONSTANT)

public:
    AppState();
    ~AppState() override;

    ActivityState *activity() const { return m_activity.get(); }
    IslandState *island() const { return m_island.get(); }
    TalkState *talk() const { return m_talk.get(); }
    ChatState *chat() const { return m_chat.get(); }
    DelegationState *delegation() const { return m_delegation.get(); }
    BrainState *brain() const { return m_brain.get(); }
    SessionsState *sessions() const { return m_sessions.get(); }
    QuotaState *quotas() const { return m_quotas.get(); }
    CompanionState *companion() const { return m_companion.get(); }
    PresentationState *presentation() const { return m_presentation.get(); }
    HealthState *health() const { return m_health.get(); }
    MailState *mail() const { return m_mail.get(); }

private:
    std::unique_ptr<ActivityState> m_activity;
    std::unique_ptr<IslandState> m_island;
    std::unique_ptr<TalkState> m_talk;
    std::unique_ptr<ChatState> m_chat;
    std::unique_ptr<DelegationState> m_delegation;
    std::unique_ptr<BrainState> m_brain;
    std::unique_ptr<SessionsState> m_sessions;
    std::unique_ptr<QuotaState> m_quotas;
    std::unique_ptr<CompanionState> m_companion;
    std::unique_ptr<PresentationState> m_presentation;
    std::unique_ptr<HealthState> m_health;
    std::unique_ptr<MailState> m_mail;
};
