/*
 * Ends the pending mail request; approval and refusal differ only in the status message.
 */
#include "App/MailState.h"

#include "App/AppState.h"
#include "App/TalkState.h"

using namespace Qt::StringLiterals;

void MailState::resolveEmailHandoff(bool approve, const QString &requestID)
{
    // An answer with another id is ignored, so a late one can't take away a newer request.
    if (!emailHandoffPending() || emailHandoffPending()->id != requestID)
        return;
    setEmailHandoffPending({});
    m_app.talk()->setStatusMessage(approve ? u"Email can't be pasted into an agent yet"_s
                                           : u"Email handoff cancelled"_s);
}

#include "moc_MailState.cpp"
