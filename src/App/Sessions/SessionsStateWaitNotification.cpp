/*
 * Brings the island to the session list with one session's card in focus, then puts a sentence
 * about that session's wait into the status line and notes with the watcher that it was told.
 */
#include "App/Sessions/SessionsState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionWatcher.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/Watching/AgentWaitNotificationPolicy.h"

void SessionsState::openAgentWaitNotification(const std::optional<QString> &sessionId)
{
    IslandState &island = *m_app.island();
    island.setShowSettings(false);
    setAgentWaitFocusSessionId(sessionId);
    setAgentWaitFocusToken(agentWaitFocusToken() + 1);
    island.open(IslandState::Opening::FromAfar, IslandPane::Sessions);

    const QList<AgentSession> cards = agentSessions();
    const auto card = std::ranges::find(cards, sessionId, &AgentSession::id);
    // No id, or an id that isn't in the list, still opens the island; just the message and the
    // note to the watcher are left out.
    if (card == cards.end())
        return;
    m_app.activity()->setStatusMessage(
        AgentWaitNotificationPolicy::waitingSentence(card->sourceLabel(), SessionVoiceControl::spokenName(*card)));
    m_watcher->noteToldWait(card->id);
}
