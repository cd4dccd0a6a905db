/*
 * Gives the rest of the app one place for delegated work and passes it on: orders and pasted text
 * go to Handoffs, runs on the sidecar to SidecarRuns. What it does itself is keep the cards of the
 * assistant's runs and supply the visible sessions from which a folder is inferred.
 */
#include "App/Delegation/DelegationState.h"

#include "App/AppState.h"
#include "App/Delegation/Handoff/Handoffs.h"
#include "App/Delegation/Runs/SidecarRuns.h"
#include "App/Sessions/SessionsState.h"
#include "Sessions/AgentWorkspacePolicy.h"

DelegationState::DelegationState(AppState &app)
    : m_app(app), m_handoffs(std::make_unique<Handoffs>(app)), m_runs(std::make_unique<SidecarRuns>(app))
{
}

// Defined here because the header only declares Handoffs and SidecarRuns, and their unique_ptr
// members need the full types to delete them.
DelegationState::~DelegationState() = default;

// A known card is replaced where it stands, so an update does not make it jump in the list.
void DelegationState::upsertOrchestratorCard(const AgentSession &card)
{
    if (const auto known = std::ranges::find(orchestratorCards, card.id, &AgentSession::id);
        known != orchestratorCards.end())
        *known = card;
    else
        orchestratorCards.prepend(card);
}

QCoro::Task<Result<PreparedOrder, OrderResult>> DelegationState::prepareOrder(QString query, QString message,
                                                                              QString mode,
                                                                              std::optional<QString> question)
{
    // The arguments are taken by value and moved on, so the task does not depend on strings of the
    // caller that may be gone when it resumes.
    return m_handoffs->prepare(std::move(query), std::move(message), std::move(mode), std::move(question));
}

QCoro::Task<OrderResult> DelegationState::sendOrder(PreparedOrder order, std::stop_token stop)
{
    return m_handoffs->send(std::move(order), std::move(stop));
}

QCoro::Task<OrderResult> DelegationState::pasteIntoAgent(QString text, std::optional<AgentSession> agent)
{
    return m_handoffs->paste(std::move(text), std::move(agent));
}

std::optional<QString> DelegationState::inferCwd(const QString &task) const
{
    // Only sessions visible at the time of the call are considered.
    return AgentWorkspacePolicy::inferCwd(task, m_app.sessions()->visibleAgentSessions());
}

QString DelegationState::polishSidecarTask(const QString &task) const
{
    return m_runs->polishSidecarTask(task);
}

QCoro::Task<SidecarResult> DelegationState::dispatchAndWait(QString task, std::optional<QString> cwd)
{
    return m_runs->dispatchAndWait(std::move(task), std::move(cwd));
}

std::optional<QString> DelegationState::activeOrchestratorRunId() const
{
    return m_runs->activeOrchestratorRunId();
}

void DelegationState::stopFollowingRun()
{
    m_runs->stopFollowingRun();
}

void DelegationState::presentOrchestratorRun(const QString &runId)
{
    m_runs->presentOrchestratorRun(runId);
}

#include "moc_DelegationState.cpp"
