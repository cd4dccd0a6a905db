#pragma once

#include "Language/TurnAnswer.h"

#include <QCoroTask>

#include <stop_token>

class AppState;

/// The answer to words spoken into the HUD. `stop` must be requested before `app` ends.
[[nodiscard]] QCoro::Task<TurnAnswer> runHudVoiceAgentTurn(AppState *app, QString userText, std::stop_token stop);
