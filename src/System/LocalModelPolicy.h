#pragma once

#include "System/LocalModelDiskScanner.h"
#include "System/LocalRuntime.h"

/// Which runtime should serve a model, and whether the memory suffices.
struct Recommendation
{
    QString modelName;
    LocalModelDiskScanner::Model::Kind modelKind{};
    RuntimeKind preferred{};
    QString reason;
    bool canLaunch = false; ///< without further action of the user
    QString launchHint;
    double estimatedRAMGB = 0;
    double freeRAMGB = 0;
    bool ramOK = false;

    bool operator==(const Recommendation &) const = default;
};

namespace LocalModelPolicy {

using LocalModelDiskScanner::Model;

/// A launch saves the model's title, a choice from the disk what its server is given.
bool isNamed(const Model &model, const QString &name);

/// `id` is any name or path of a model; it need not be among `models`.
Recommendation recommendation(const QString &id, const QList<Model> &models, const InstallPaths &tools,
                              RuntimePorts ports, double freeRAMGB);

/// The one that is meant by the saved name, else one that a server can be started on, if possible within the memory.
std::optional<Model> modelToLaunch(const QString &saved, const QList<Model> &models, double freeRAMGB);

} // namespace LocalModelPolicy
