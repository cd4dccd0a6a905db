#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Orders/PreparedOrder.h"

/// Whom a request to continue means, and what that agent is told.
namespace ContinueSessionPolicy {

/// Fills in the addressee, and the kind of request. Waits for the disk: not for the main thread.
ContinueSessionWork resolved(ContinueSessionWork work, const ContinueStackPolicy::Decision &stack, const QString &home);

bool continueNeedsFreshCLI(const ContinueSessionWork &work);

/// The order for the agent that was found. It is written anew each time: send what was shown.
PreparedOrder composed(const ContinueSessionWork &work);

/// Stands for the agent that is about to be started.
AgentSession freshAgent(const ContinueSessionWork &work);

/// Under which the guard knows this order. The first is the target's id; the second its process, which stays when a
/// new session gets its real id.
QStringList deliveryKeys(const ContinueSessionWork &work);
/// For an order that an agent is started with: no card stands for that agent yet.
QString freshStartKey(const ContinueSessionWork &work, const AgentSession &agent);

} // namespace ContinueSessionPolicy
