#include "App/Talk/HudVoiceTurn.h"

#include "App/Turn/OrchestratorTurn.h"

QCoro::Task<QString> runHudVoiceAgentTurn(AppState *app, QString userText, std::stop_token stop)
{
    // Stand-in: the window beneath the companion goes into the question, and the HUD's own brain answers it.
    const TurnRequest request{.userText = userText, .origin = ChatTurnOrigin::LocalVoice, .fromVoice = true};
    return OrchestratorTurn::runOrchestratorTurn(app, request, stop);
}
