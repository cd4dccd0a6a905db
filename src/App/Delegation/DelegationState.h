#pragma once

#include "Agent/Sidecar/AgentBridge.h"
#include "Agent/Sidecar/SessionTrackerBoard.h"
#include "App/Delegation/Runs/SidecarResult.h"
#include "Platform/Published.h"
#include "Platform/Result.h"
#include "Sessions/AgentSession.h"
#include "Sessions/Orders/OrderResult.h"
#include "Sessions/Orders/PreparedOrder.h"

#include <QCoroTask>

class AppState;
class Handoffs;
class SidecarRuns;

/// The work that is handed to coding agents and to the agent sidecar.
class DelegationState : public QObject
{
    Q_OBJECT
    PUBLISHED_OPTIONAL(SessionTrackerSnapshot, sessionTracker, setSessionTracker)
    PUBLISHED(bool, agentHealthy, setAgentHealthy)

public:
    explicit DelegationState(AppState &app);
    ~DelegationState() override;

    std::unique_ptr<AgentBridge> agent = std::make_unique<AgentBridge>();

    /// The assistant's own runs, which the list shows among the sessions.
    QList<AgentSession> orchestratorCards;
    /// Puts the card in the place of the one with its id, else in front.
    void upsertOrchestratorCard(const AgentSession &card);

    /// The brain's tool: `message` is for the session that `query` names, and `question` is the user's, which led to it.
    /// The card shows the `addressee` and the `request` of the result; after the yes that very value goes to `sendOrder`,
    /// and the agent gets its text to the letter. If nobody would get the order, the error is the tool's answer, and there
    /// is nothing to ask.
    [[nodiscard]] QCoro::Task<Result<PreparedOrder, OrderResult>> prepareOrder(QString query, QString message,
                                                                               QString mode,
                                                                               std::optional<QString> question = {});
    /// The order goes to the agent that was shown or to none: if the agent has ended or shows a dialog by now, the
    /// answer says so.
    [[nodiscard]] QCoro::Task<OrderResult> sendOrder(PreparedOrder order, std::stop_token stop = {});
    /// For a text from outside: it goes to this agent or to none, unchanged.
    [[nodiscard]] QCoro::Task<OrderResult> pasteIntoAgent(QString text, std::optional<AgentSession> agent);
    /// The folder of the visible session that a task names, else of the one that was active last.
    std::optional<QString> inferCwd(const QString &task) const;

    /// The brain's words as a work order for the sidecar.
    QString polishSidecarTask(const QString &task) const;
    /// Runs a work order on the sidecar.
    [[nodiscard]] QCoro::Task<SidecarResult> dispatchAndWait(QString task, std::optional<QString> cwd);
    /// None unless the sidecar works on a run.
    std::optional<QString> activeOrchestratorRunId() const;
    /// The run's card then says that it was cut off, and the sidecar is free for the next run.
    void stopFollowingRun();
    void presentOrchestratorRun(const QString &runId);
    Q_INVOKABLE void dismissSessionTracker() { setSessionTracker(std::nullopt); }

private:
    AppState &m_app;
    std::unique_ptr<Handoffs> m_handoffs;
    std::unique_ptr<SidecarRuns> m_runs;
};
