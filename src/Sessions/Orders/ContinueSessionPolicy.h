#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"
#include "Sessions/Orders/PreparedOrder.h"

/// Whom a request to continue means, and what that agent is told.
namespace ContinueSessionPolicy {

/// Fills in the addressee, and the kind of request. Waits for the disk: not for the main thread.
ContinueSessionWork resolved(ContinueSessionWork work, const ContinueStackPolicy::Decision &stack, const QString &home);

bool continueNeedsFreshCLI(const ContinueSessionWork &work);

/// The order for the agent that was found. Each call writes it anew, so the one that was shown is to be sent.
PreparedOrder composed(const ContinueSessionWork &work);

/// Stands for the agent that is about to be started.
AgentSession freshAgent(const ContinueSessionWork &work);

/// The keys under which `DeliveryIdempotencyGuard` knows this order: one for the target's id, and one for its
/// process, which stays the same when a new session gets its real id.
QStringList deliveryKeys(const ContinueSessionWork &work);
/// The key of an order with which an agent is started, as no card stands for that agent yet.
QString freshStartKey(const ContinueSessionWork &work, const AgentSession &agent);

} // namespace ContinueSessionPolicy
