#pragma once

#include "Platform/Result.h"

#include <QCoroTask>
#include <QJsonObject>
#include <QStringList>

#include <functional>
#include <optional>
#include <stop_token>

struct AgentStartResponse
{
    QString runId;
};

struct AgentEventDTO
{
    QString stream;
    QJsonObject data;
};

struct AgentBridgeError
{
    QString errorDescription;
};

/// Stand-in: the line to the agent sidecar. There is none yet, so no sidecar ever answers.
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

    struct Run
    {
        QString task;
        std::optional<QString> cwd;
        std::optional<QJsonObject> brain;
        std::optional<QString> engine;
        bool tools = false;
    };

    virtual ~AgentBridge() = default;

    [[nodiscard]] virtual QCoro::Task<std::optional<HealthSnapshot>> healthSnapshot() { co_return std::nullopt; }
    [[nodiscard]] QCoro::Task<Result<AgentStartResponse, AgentBridgeError>> start(Run, std::stop_token)
    {
        co_return AgentBridgeError{QStringLiteral("There is no agent sidecar.")};
    }
    [[nodiscard]] QCoro::Task<> streamEvents(QString /*runId*/, std::function<void(const AgentEventDTO &)>,
                                             std::stop_token)
    {
        co_return;
    }
};
