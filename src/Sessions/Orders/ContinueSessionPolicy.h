#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Orders/ContinueSessionWork.h"

/// Whom a request to continue means, and what that agent is told.
namespace ContinueSessionPolicy {

/// Fills in target, folder, agent and the kind of request. Waits for the disk: not for the main thread.
ContinueSessionWork resolved(ContinueSessionWork work, const ContinueStackPolicy::Decision &stack, const QString &home);

/// A running agent that takes "go ahead" in place of a target that is missing or sits in no project.
std::optional<AgentSession> livePeer(const ContinueSessionWork &work, const QString &home);
bool continueNeedsFreshCLI(const ContinueSessionWork &work, const QString &home);
/// Whether the old target may have the order when no agent could be started in the wanted folder.
bool mayFallBackToTarget(const ContinueSessionWork &work, const QString &home);

/// The message without what asks the agent to change its folder.
QString continuePasteMessage(const ContinueSessionWork &work);
/// The work order for the target, else one that names no session.
QString composeAgentMessage(const ContinueSessionWork &work, const QString &message);

/// Stands for the agent that is about to be started.
AgentSession freshAgent(const ContinueSessionWork &work);

/// Under which the guard knows this order. The first is the target's id; the second its process, which stays when a
/// new session gets its real id.
QStringList deliveryKeys(const ContinueSessionWork &work, const QString &message);
/// For an order that an agent is started with: no card stands for that agent yet.
QString freshStartKey(LiveAgentKind kind, const QString &cwd, const QString &message);

} // namespace ContinueSessionPolicy
