#pragma once

#include "Browser/Page/HudBrowserGrounding.h"
#include "Companion/Underlay/HudUnderlayContext.h"
#include "Platform/Facilities/Frame.h"

#include <QCoroTask>

#include <stop_token>

struct AgentSession;

/// Describes the window beneath the companion's head. Other programs are asked in the background.
namespace HudUnderlayResolver {

[[nodiscard]] QCoro::Task<std::optional<HudUnderlayContext>> resolve(Frame head, QList<AgentSession> sessions);

/// Reads that window afresh for a turn; a repository's page gets its README.
[[nodiscard]] QCoro::Task<PageEvidence> enrichBrowserUnderlayEvidence(HudUnderlayContext context, Frame face,
                                                                      std::stop_token stop);

} // namespace HudUnderlayResolver
