#pragma once

#include "Platform/Result.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QJsonObject>
#include <QUrl>

#include <chrono>
#include <functional>
#include <optional>

struct AgentStartResponse
{
    QString runId;
    QString sessionId;
    std::optional<QString> internHint; ///< the worker persona that the sidecar has put on the run
};

struct AgentEventDTO
{
    QString stream;
    QJsonObject data;

    /// The sidecar may keep the stream open beyond the run's end.
    bool endsRun() const;
};

struct AgentBridgeError
{
    QString errorDescription;
};

/// The line to the agent sidecar, a server on this machine that the user supplies. Main thread only.
class AgentBridge
{
public:
    struct HealthSnapshot
    {
        bool ok = false;
    };

    struct Run
    {
        QString task;
        std::optional<QString> cwd;
        std::optional<QJsonObject> brain;
        std::optional<QString> engine; ///< else that of the settings
        bool tools = false;
    };

    /// Where all bridges find the sidecar.
    static QUrl &baseURL();

    virtual ~AgentBridge() = default;

    /// None if no sidecar of this user answers.
    [[nodiscard]] virtual QCoro::Task<std::optional<HealthSnapshot>> healthSnapshot();
    [[nodiscard]] QCoro::Task<Result<AgentStartResponse, AgentBridgeError>> start(Run run, std::stop_token stop);
    /// Returns when the stream ends, for whatever reason, or after `limit` if there is one. What is no event is
    /// skipped.
    [[nodiscard]] QCoro::Task<> streamEvents(QString runId, std::function<void(const AgentEventDTO &)> onEvent,
                                             std::stop_token stop, std::chrono::milliseconds limit = {});

private:
    StopScope m_life;
};
