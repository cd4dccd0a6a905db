#pragma once

#include "Sessions/SessionResumeMode.h"

#include <optional>

class Processes;
struct AgentSession;

/// Going back to a session.
namespace SessionResumePolicy {

/// Whether the process is there and still the agent's: its id may have gone to a shell since.
bool isProcessLive(std::optional<int> pid, const QString &source, const Processes &processes);

/// What follows the kind in a card's id ("claude:"), if that may be the agent's own name for the session.
std::optional<QString> resumeToken(const QString &sessionId);
/// The name by which the agent takes this session up again.
std::optional<QString> resumeToken(const AgentSession &session);
SessionResumeMode modeForReopen(const AgentSession &session);
/// Where the agent had its files, if the transcript tells.
QString agentFolder(const AgentSession &session);

} // namespace SessionResumePolicy
