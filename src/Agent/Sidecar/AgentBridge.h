#pragma once

#include <QCoroTask>
#include <QStringList>

#include <optional>

/// The line to the agent sidecar. There is none yet, so no sidecar ever answers.
class AgentBridge
{
public:
    struct HealthSnapshot
    {
        bool ok = false;
        QStringList tools;
        bool piAvailable = false;
        std::optional<QString> piVersion;
        bool vaviruAvailable = false;
        std::optional<QString> vaviruVersion;
    };

    virtual ~AgentBridge() = default;

    [[nodiscard]] virtual QCoro::Task<std::optional<HealthSnapshot>> healthSnapshot() { co_return std::nullopt; }
};
