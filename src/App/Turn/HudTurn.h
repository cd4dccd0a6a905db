#pragma once

#include "App/Turn/TurnRequest.h"

#include <QCoroTask>

#include <stop_token>

class AppState;

/// What is asked in the companion's bubble is about the window beneath its head.
namespace HudTurn {

/// The request with its words wrapped in what that window shows; over the bare desktop they stay as they are.
/// `stop` must be requested before `app` ends.
[[nodiscard]] QCoro::Task<TurnRequest> grounded(AppState *app, TurnRequest request, std::stop_token stop);

} // namespace HudTurn
