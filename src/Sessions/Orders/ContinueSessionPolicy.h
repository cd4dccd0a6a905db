#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Orders/ContinueSessionWork.h"

/// Whom a request to continue means, and what that agent is told.
namespace ContinueSessionPolicy {

/// Fills in the addressee, and the kind of request. Waits for the disk: not for the main thread.
ContinueSessionWork resolved(ContinueSessionWork work, const ContinueStackPolicy::Decision &stack, const QString &home);

/// The agent in the project that is named takes "go ahead" in place of one that sits in no project.
std::optional<AgentSession> livePeer(const ContinueSessionWork &work, const QString &home);
bool continueNeedsFreshCLI(const ContinueSessionWork &work);
/// Whether a running agent may have the order when none could be started in the wanted folder.
bool mayFallBackToTarget(const ContinueSessionWork &work);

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
