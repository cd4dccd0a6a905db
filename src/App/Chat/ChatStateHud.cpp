#include "App/Chat/ChatState.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/ChatTurns.h"

void ChatState::sendOrchestratorChatFromHud(const QString &text, ChatTurnOrigin origin)
{
    const QString question = text.trimmed();
    if (isChatBusy() || question.isEmpty())
        return;
    turns().runOrchestratorChatTurn(
        {.turn = {.userText = question, .origin = origin, .brain = OrchestratorBrainScope::Snapshot::forHud()},
         .expandIsland = false,
         .isFromHud = true});
}

void ChatState::openIslandFromHud(const std::optional<QString> &linkedSessionId)
{
    IslandState &island = *m_app.island();
    island.open(IslandState::Opening::FromAfar);
    openChatComposer();

    const QList<AgentSession> sessions = m_app.sessions()->agentSessions();
    const auto linked =
        linkedSessionId ? std::ranges::find(sessions, *linkedSessionId, &AgentSession::id) : sessions.end();
    if (linked == sessions.end())
        return;
    island.setIslandPane(IslandPane::Sessions);
    m_app.sessions()->activateSessionCard(*linked);
}
