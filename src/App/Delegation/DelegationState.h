#pragma once

#include "Agent/Sidecar/AgentBridge.h"
#include "Agent/Sidecar/SessionTrackerBoard.h"
#include "Platform/Published.h"
#include "Sessions/AgentSession.h"

class AppState;

/// The agent sidecar, and the work handed to it.
class DelegationState : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, agentHealthy, setAgentHealthy)
    PUBLISHED(QStringList, agentToolNames, setAgentToolNames)
    PUBLISHED(bool, agentPiAvailable, setAgentPiAvailable)
    PUBLISHED(QString, agentPiVersion, setAgentPiVersion)
    PUBLISHED(bool, agentVaviruAvailable, setAgentVaviruAvailable)
    PUBLISHED(QString, agentVaviruVersion, setAgentVaviruVersion)
    PUBLISHED_OPTIONAL(SessionTrackerSnapshot, sessionTracker, setSessionTracker)

public:
    explicit DelegationState(AppState &app) : m_app(app) {}

    std::unique_ptr<AgentBridge> agent = std::make_unique<AgentBridge>();
    QList<AgentSession> orchestratorCards; ///< of the assistant's own runs

    Q_INVOKABLE void dismissSessionTracker() { setSessionTracker(std::nullopt); }

private:
    [[maybe_unused]] AppState &m_app;
};
