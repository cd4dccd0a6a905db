#include "App/Delegation/DelegationState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"

using namespace Qt::StringLiterals;

// Stand-in: the sidecar's client can't start a run, so no task is written for one and no run has a card.

QString DelegationState::polishSidecarTask(const QString &task) const
{
    return task.trimmed();
}

QCoro::Task<QString> DelegationState::dispatchAndWait(QString, std::optional<QString>)
{
    m_app.activity()->pushActivity(ActivityKind::Error, u"Sidecar offline"_s);
    co_return u"DELEGATION_FAILED\nSPEAK_NOW (mandatory): Tell the user the agent sidecar is offline.\n"
              "Agent sidecar offline on :9876"_s;
}

void DelegationState::presentOrchestratorRun(const QString &)
{
    m_app.activity()->setStatusMessage(u"Vessa run not found"_s);
}
