#pragma once

#include "System/LocalModelDiskScanner.h"
#include "System/LocalRuntime.h"

/// Which runtime should serve a model, and whether the memory suffices.
struct Recommendation
{
    QString modelName;
    RuntimeKind preferred{};
    QString reason;
    double estimatedRAMGB = 0;
    double freeRAMGB = 0;
    bool ramOK = false;

    bool operator==(const Recommendation &) const = default;
};

namespace LocalModelPolicy {

using LocalModelDiskScanner::Model;

/// Whether a saved name means this model. Launching a server saves the `displayName`, choosing a model in the settings
/// the `serverId`.
bool isNamed(const Model &model, const QString &name);

/// `id` is any name or path of a model; it need not be among `models`.
Recommendation recommendation(const QString &id, const QList<Model> &models, const InstallPaths &tools,
                              double freeRAMGB);

/// The model that the saved name means, else one for which a server can be started, if possible one that fits into the
/// memory.
std::optional<Model> modelToLaunch(const QString &saved, const QList<Model> &models, double freeRAMGB);

} // namespace LocalModelPolicy
