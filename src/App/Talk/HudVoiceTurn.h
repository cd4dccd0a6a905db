#pragma once

#include <QCoroTask>
#include <QString>

#include <stop_token>

class AppState;

/// The answer to words spoken into the HUD. `stop` must be requested before `app` ends.
[[nodiscard]] QCoro::Task<QString> runHudVoiceAgentTurn(AppState *app, QString userText, std::stop_token stop);
