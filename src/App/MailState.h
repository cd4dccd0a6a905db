#pragma once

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
    explicit MailState(AppState &app) : m_app(app) {}

    /// Takes the request away if it is that of `requestID`. Nothing can paste into an agent yet.
    Q_INVOKABLE void resolveEmailHandoff(bool approve, const QString &requestID);

private:
    AppState &m_app;
};
