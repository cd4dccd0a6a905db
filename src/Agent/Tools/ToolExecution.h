#pragma once

#include "Agent/Approval/ToolApprovalGate.h"
#include "Agent/Tools/ToolTable.h"

namespace RivuderoToolLoop {

/// The one way to run a tool: through the gate, which gets the host's workspace. A refusal is a result like any other, and
/// what needs the user's yes is held. `onAllowed` is called between the gate and the tool.
[[nodiscard]] QCoro::Task<ToolTable::Result> execute(ToolApprovalGate::Call call, Host host, std::stop_token stop,
                                                     std::function<void()> onAllowed = {});

/// A name that a brain has chosen, fit for a line of the log or the island.
QString shownToolName(const QString &tool);

} // namespace RivuderoToolLoop
