#include "App/Sessions/SessionsState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"

using namespace Qt::StringLiterals;

void SessionsState::activateSessionCard(const AgentSession &session)
{
    const QString sentence = sessionIsLive(session) ? u"Focusing a session's window isn't available yet"_s
                                                    : u"Reopening a session isn't available yet"_s;
    m_app.activity()->setStatusMessage(sentence);
    Q_EMIT sessionActivationFailed(sentence);
}
