#pragma once

#include "Agent/Tools/ToolArguments.h"
#include "Agent/Tools/ToolHost.h"
#include "Channels/ChatTurnOrigin.h"

#include <stop_token>

/// What each tool does. Only `RivuderoToolLoop::execute` comes here, after the gate.
namespace ToolTable {

struct Use
{
    QString tool;
    ToolArguments args;
    RivuderoToolLoop::Host host;
    QString workspace;
    std::stop_token stop;
    ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
};

/// The name must match exactly. `use` must outlive the task.
[[nodiscard]] QCoro::Task<QString> run(const Use &use);

} // namespace ToolTable
