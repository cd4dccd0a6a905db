#include "App/Mail/MailState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

MailState::MailState(AppState &app) : emailHandoffFlow(*Platform::current().clock), m_app(app)
{
    emailHandoffFlow.onChange = [this] { setEmailHandoffPending(emailHandoffFlow.card()); };
    emailHandoffFlow.onExpired = [this](const EmailHandoffRequest &) {
        reportHandoff(ApproveCardOutcome::Expired, {});
    };
}

void MailState::presentEmailUrgent(const QString &title, const QString &detail)
{
    setEmailUrgentBanner(title);
    setEmailUrgentDetail(detail);
    m_app.island()->expandIslandIfAllowedPublic();
    m_app.island()->setIslandPane(IslandPane::Sessions);
    m_app.activity()->setStatusMessage(u"Mail urgent · "_s + title);
}

void MailState::resolveEmailHandoff(bool approve, const QString &source, const QString &requestID)
{
    if (const auto decision = emailHandoffFlow.decide(approve, requestID))
        reportHandoff(decision->outcome, source);
}

void MailState::reportHandoff(ApproveCardOutcome outcome, const std::optional<QString> &source)
{
    QString news = outcome == ApproveCardOutcome::Expired ? u"Email handoff expired"_s : u"Email handoff cancelled"_s;
    QString line = news + ". Nothing was pasted into an agent."_L1;
    if (outcome == ApproveCardOutcome::Granted) {
        // Stand-in: the e-mail rules, which alone make such requests, hand this one to the agent.
        news = u"Email handoff approved"_s;
        line = u"Approved, but the paste did not land: e-mail rules aren't available yet."_s;
    }
    m_app.activity()->setStatusMessage(news);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, news, source);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, line);
}

#include "moc_MailState.cpp"
