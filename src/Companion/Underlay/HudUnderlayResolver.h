#pragma once

#include "Browser/Page/HudBrowserGrounding.h"
#include "Companion/Underlay/HudUnderlayContext.h"
#include "Platform/Facilities/Frame.h"

#include <QCoroTask>

#include <stop_token>

struct AgentSession;

/// Describes the window beneath the companion's head. Asks other programs in the background.
namespace HudUnderlayResolver {

[[nodiscard]] QCoro::Task<std::optional<HudUnderlayContext>> resolve(Frame head, QList<AgentSession> sessions);

/// Reads the browser's window anew for a turn. The page of a code repository gets its README.
[[nodiscard]] QCoro::Task<PageEvidence> enrichBrowserUnderlayEvidence(HudUnderlayContext context, Frame face,
                                                                      std::stop_token stop);

} // namespace HudUnderlayResolver
