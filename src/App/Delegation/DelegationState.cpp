#include "App/Delegation/DelegationState.h"

#include "App/AppState.h"
#include "App/Delegation/Handoff/Handoffs.h"
#include "App/Sessions/SessionsState.h"
#include "Sessions/AgentWorkspacePolicy.h"

DelegationState::DelegationState(AppState &app) : m_app(app), m_handoffs(std::make_unique<Handoffs>(app)) {}

DelegationState::~DelegationState() = default;

void DelegationState::upsertOrchestratorCard(const AgentSession &card)
{
    if (const auto known = std::ranges::find(orchestratorCards, card.id, &AgentSession::id);
        known != orchestratorCards.end())
        *known = card;
    else
        orchestratorCards.prepend(card);
}

QCoro::Task<QString> DelegationState::continueSession(QString query, QString message, QString mode, Force force)
{
    return m_handoffs->continueSession(std::move(query), std::move(message), std::move(mode), force);
}

std::optional<QString> DelegationState::inferCwd(const QString &task) const
{
    return AgentWorkspacePolicy::inferCwd(task, m_app.sessions()->visibleAgentSessions());
}

#include "moc_DelegationState.cpp"
