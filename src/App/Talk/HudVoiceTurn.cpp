#include "App/Talk/HudVoiceTurn.h"

#include "App/Turn/HudTurn.h"
#include "App/Turn/OrchestratorTurn.h"

QCoro::Task<TurnAnswer> runHudVoiceAgentTurn(AppState *app, QString userText, std::stop_token stop)
{
    const TurnRequest spoken{.userText = userText,
                             .origin = ChatTurnOrigin::LocalVoice,
                             .fromVoice = true,
                             .brain = OrchestratorBrainScope::Snapshot::forHud()};
    const TurnRequest request = co_await HudTurn::grounded(app, spoken, stop);
    if (stop.stop_requested())
        co_return {};
    co_return co_await OrchestratorTurn::runOrchestratorTurn(app, request, stop);
}
