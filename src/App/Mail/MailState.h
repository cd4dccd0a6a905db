#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Automations/EmailAutomationService.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Published.h"
#include "Sessions/AgentSession.h"

class AppState;

/// What the user's e-mail rules bring to the island.
class MailState : public QObject, public EmailAutomationHost
{
    Q_OBJECT
    PUBLISHED(QString, emailUrgentBanner, setEmailUrgentBanner) ///< empty hides the strip
    PUBLISHED(QString, emailUrgentDetail, setEmailUrgentDetail)

public:
    explicit MailState(AppState &app);
    ~MailState() override;

    void present(const EmailAutomationRun &run, const EmailAutomationRule &rule) override;
    void showBanner() override;
    /// Asks the user whether the mail may go to a running agent.
    void presentEmailHandoff(const EmailHandoffRequest &request) override;
    void presentEmailUrgent(const QString &title, const QString &detail);

private:
    struct Handoff
    {
        EmailHandoffRequest request;
        std::optional<AgentSession> agent; ///< the one that the card names
    };

    /// The running agent that is next to be continued, of those that the rule or else the subject names if they do.
    std::optional<AgentSession> agentFor(const EmailHandoffRequest &request) const;
    void ask(const Handoff &handoff);
    /// If an agent has ended, its mail is offered to the next one.
    void findAgents();
    void answered(const QString &requestID, ApproveCardOutcome outcome, const QString &source);
    void pasteApproved(const Handoff &handoff, const QString &source);
    void reportNoPaste(const EmailHandoffRequest &request, ApproveCardOutcome outcome,
                       const std::optional<QString> &source);

    AppState &m_app;
    QList<Handoff> m_handoffs; ///< those that wait for the user's answer
    QList<Notification> m_untold;
};
