#pragma once

#include "Agent/Approval/ApproveCardFlow.h"
#include "Automations/EmailHandoffRequest.h"
#include "Platform/Published.h"

class AppState;

/// What the user's e-mail rules bring to the island.
class MailState : public QObject
{
    Q_OBJECT
    PUBLISHED(QString, emailUrgentBanner, setEmailUrgentBanner) ///< empty hides the strip
    PUBLISHED(QString, emailUrgentDetail, setEmailUrgentDetail)
    PUBLISHED_OPTIONAL(EmailHandoffRequest, emailHandoffPending, setEmailHandoffPending)

public:
    explicit MailState(AppState &app);

    ApproveCardFlow<EmailHandoffRequest> emailHandoffFlow; ///< its card is `emailHandoffPending`

    void presentEmailUrgent(const QString &title, const QString &detail);
    /// `source` says who answered. An answer to another request than the shown one is lost.
    Q_INVOKABLE void resolveEmailHandoff(bool approve, const QString &source, const QString &requestID);

private:
    void reportHandoff(ApproveCardOutcome outcome, const std::optional<QString> &source);

    AppState &m_app;
};
