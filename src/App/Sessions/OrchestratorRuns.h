#pragma once

#include "Agent/Sidecar/SessionTrackerBoard.h"
#include "Platform/Published.h"
#include "Sessions/AgentSession.h"

/// The assistant's own runs, for the list that shows them among the sessions. Whoever runs them stands above.
class OrchestratorRuns : public QObject
{
    Q_OBJECT
    PUBLISHED_OPTIONAL(SessionTrackerSnapshot, sessionTracker, setSessionTracker)

public:
    QList<AgentSession> orchestratorCards;

    /// None unless the sidecar works on a run.
    virtual std::optional<QString> activeOrchestratorRunId() const = 0;
    virtual void presentOrchestratorRun(const QString &runId) = 0;
};
