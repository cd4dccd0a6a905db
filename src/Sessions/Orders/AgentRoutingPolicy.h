#pragma once

#include "Platform/Result.h"
#include "Sessions/LiveAgentKind.h"

#include <QMap>

#include <functional>

struct MacActionResult;

/// Whether work may go to an agent of some kind, decided before anything is started.
namespace AgentRoutingPolicy {

using Evidence = QMap<QString, QString>;

struct PreflightEnvironment
{
    std::function<bool(LiveAgentKind)> binaryExists;
    std::function<bool(LiveAgentKind)> hasCredential;
    std::optional<QString> agentEndpoint;
    QString brainProviderRaw;
    bool sidecarRequested = false;

    /// Its probes look at the disk: run `preflight` with it in the background.
    static PreflightEnvironment live(bool sidecarRequested, const std::optional<QString> &agentEndpoint,
                                     const QString &brainProviderRaw);
};

struct RoutingError
{
    enum Reason { UnknownAgent, BinaryMissing, CredentialMissing, EndpointRefused, SidecarUnsupported };
    Reason reason;
    QString text; ///< the unknown name, a hint, why the endpoint is refused, or the provider's label
    LiveAgentKind kind = LiveAgentKind::Other;

    QString detail() const;
};

/// An agent as the brain names it.
Result<LiveAgentKind, RoutingError> resolve(const QString &name);
Result<Evidence, RoutingError> preflight(LiveAgentKind kind, const PreflightEnvironment &env);

Evidence evidence(const RoutingError &error);
MacActionResult failedResult(const QString &action, const RoutingError &error);
QString credentialRecovery(LiveAgentKind kind);

/// Looks at the disk.
bool binaryPresent(LiveAgentKind kind);
/// Where a program lies, if it is installed. Looks at the disk.
std::optional<QString> which(const QString &program);

} // namespace AgentRoutingPolicy
