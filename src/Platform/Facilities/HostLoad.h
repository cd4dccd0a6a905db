#pragma once

#include <QString>

#include <optional>

/// What this machine is, how busy and how full; none where the system does not say. Safe from any thread.
class HostLoad
{
public:
    virtual ~HostLoad() = default;

    /// Of all processors together, since boot.
    struct ProcessorTicks
    {
        quint64 user = 0, system = 0, idle = 0, nice = 0;
    };
    virtual std::optional<ProcessorTicks> processorTicks() const { return {}; }

    struct Memory
    {
        qint64 totalBytes = 0, usedBytes = 0;
    };
    virtual std::optional<Memory> memory() const { return {}; }

    struct Volume
    {
        qint64 totalBytes = 0, availableBytes = 0;
        std::optional<bool> isSolidState;
    };
    /// The volume that holds a path. One on the network can make this wait.
    virtual std::optional<Volume> volume(const QString & /*path*/) const { return {}; }

    /// What the system does not say is empty.
    struct Hardware
    {
        QString modelName, modelIdentifier, processor;
        int cores = 0;
        QString graphics, systemVersion, architecture;
    };
    virtual Hardware hardware() const { return {}; }
    virtual QString systemName() const { return QStringLiteral("System"); }
};
