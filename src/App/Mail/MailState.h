#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "App/Activity/StatusHold.h"
#include "Automations/EmailAutomationService.h"
#include "Platform/Published.h"

class AppState;

/// What the user's e-mail rules bring to the island.
class MailState : public QObject, public EmailAutomationHost
{
    Q_OBJECT
    PUBLISHED(QString, emailUrgentBanner, setEmailUrgentBanner) ///< empty hides the strip
    PUBLISHED(QString, emailUrgentDetail, setEmailUrgentDetail)
    PUBLISHED_OPTIONAL(EmailHandoffRequest, emailHandoffPending, setEmailHandoffPending)

public:
    explicit MailState(AppState &app);
    ~MailState() override;

    ApproveCardFlow<EmailHandoffRequest> emailHandoffFlow; ///< its card is `emailHandoffPending`

    void present(const EmailAutomationRun &run, const EmailAutomationRule &rule) override;
    void presentEmailHandoff(const EmailHandoffRequest &request) override;
    void presentEmailUrgent(const QString &title, const QString &detail);
    /// `source` says who answered. An answer to another request than the shown one is lost.
    Q_INVOKABLE void resolveEmailHandoff(bool approve, const QString &source, const QString &requestID);

private:
    void pasteApproved(const EmailHandoffRequest &request, const QString &source);
    void reportNoPaste(ApproveCardOutcome outcome, const std::optional<QString> &source);

    AppState &m_app;
    StatusHold m_status;
};
