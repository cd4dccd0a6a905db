#include "Sessions/Agents/AgentDriver.h"

const AgentDriver &AgentDriver::of(LiveAgentKind kind)
{
    static constexpr AgentDriver usual;
    switch (kind) {
    case LiveAgentKind::Cursor: return AgentDrivers::cursor;
    case LiveAgentKind::Claude: return AgentDrivers::claude;
    case LiveAgentKind::Codex: return AgentDrivers::codex;
    case LiveAgentKind::Grok:
    case LiveAgentKind::OpenGrok: return AgentDrivers::grok;
    case LiveAgentKind::Pi: return AgentDrivers::pi;
    case LiveAgentKind::OpenCode: return AgentDrivers::openCode;
    case LiveAgentKind::Vaviru:
    case LiveAgentKind::Other: return usual;
    }
    Q_UNREACHABLE();
}
