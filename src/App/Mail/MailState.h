#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Automations/EmailAutomationService.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Sessions/AgentSession.h"
#include "Sessions/Orders/OrderResult.h"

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
        bool isPutOff = false; ///< agreed to, but no agent could take it: the card comes back once one can
        QHash<QString, QDateTime> refusals = {}; ///< when which agent could not take it

        /// Neither has the agent done something since, nor has its prompt become free.
        bool isRefusedBy(const AgentSession &agent) const;
        bool mayGoTo(const AgentSession &agent) const;
    };

    /// The running agent that the rule or else the subject names, or the next to be continued, if possible without a
    /// dialog.
    std::optional<AgentSession> agentFor(const Handoff &handoff) const;
    void ask(const Handoff &handoff);
    /// For the mail of an agent that has ended, and for mail that was put off.
    void findAgents();
    void answered(const QString &requestID, ApproveCardOutcome outcome, const QString &source);
    void pasteApproved(const Handoff &handoff, const QString &source);
    void pasted(Handoff handoff, const std::optional<AgentSession> &agent, const OrderResult &result);
    QCoro::Task<> awaitPrompt(QString requestID, AgentSession agent);
    void reportNoPaste(const EmailHandoffRequest &request, ApproveCardOutcome outcome,
                       const std::optional<QString> &source);

    AppState &m_app;
    QList<Handoff> m_handoffs; ///< those that wait for the user's answer or for an agent
    QList<Notification> m_untold;
    StopScope m_life;
};
