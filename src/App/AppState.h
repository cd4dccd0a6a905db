/*
 * Gathers the topic objects behind one QObject and hands out plain pointers to them, to C++
 * through getters and to Qt's property system through constant properties. One vector owns the
 * objects; the pointers beside it are set once, in the constructor, and never change. The topic
 * classes are only declared here, so a file that uses a topic must include that topic's own
 * header.
 */
#pragma once

#include <QObject>

#include <memory>
#include <vector>

// The code that moc generates for the properties needs the full classes. These lines put the
// includes there and not into the files that include this header.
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

    // The getters are const but the topics they give are not, so even a holder of a const AppState
    // can change a topic.
    ActivityState *activity() const { return m_activity; }
    IslandState *island() const { return m_island; }
    TalkState *talk() const { return m_talk; }
    ChatState *chat() const { return m_chat; }
    DelegationState *delegation() const { return m_delegation; }
    BrainState *brain() const { return m_brain; }
    SessionsState *sessions() const { return m_sessions; }
    QuotaState *quotas() const { return m_quotas; }
    CompanionState *companion() const { return m_companion; }
    PresentationState *presentation() const { return m_presentation; }
    HealthState *health() const { return m_health; }
    MailState *mail() const { return m_mail; }

private:
    // Defined in AppState.cpp, so it can be used only there. Stores the new object in m_topics and
    // returns it with its own type, which the vector doesn't keep.
    template<typename Topic, typename... Arguments>
    Topic *make(Arguments &...arguments);

    /// Owns all topics below. A `unique_ptr` for each made every file that includes this compile a third of a second longer.
    std::vector<std::unique_ptr<QObject>> m_topics;
    // Points into m_topics and owns nothing, as do the pointers below; deleting through one would
    // destroy the object twice.
    ActivityState *m_activity = nullptr;
    IslandState *m_island = nullptr;
    TalkState *m_talk = nullptr;
    ChatState *m_chat = nullptr;
    DelegationState *m_delegation = nullptr;
    BrainState *m_brain = nullptr;
    SessionsState *m_sessions = nullptr;
    QuotaState *m_quotas = nullptr;
    CompanionState *m_companion = nullptr;
    PresentationState *m_presentation = nullptr;
    HealthState *m_health = nullptr;
    MailState *m_mail = nullptr;
};
