#pragma once

#include "App/Automation/HTTPResponse.h"

#include <QCoroTask>

class AppState;

/// "POST /v1/chat": a message from a channel becomes a turn of the chat.
namespace AutomationChatRoute {

/// Ends when the turn does. An admitted message has made the chat busy before this returns.
[[nodiscard]] QCoro::Task<HTTPResponse> respondToChat(QByteArray body, AppState *app);

} // namespace AutomationChatRoute
