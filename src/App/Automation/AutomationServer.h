#pragma once

#include "App/Automation/HTTPRequest.h"
#include "App/Automation/HTTPResponse.h"
#include "Platform/Network/LoopbackListener.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QPointer>

#include <functional>
#include <optional>

class AppState;

/// Answers other programs of this machine over HTTP, one request a connection.
class AutomationServer : public QObject
{
public:
    static constexpr quint16 wellKnownPort = 19877;

    AutomationServer();
    static AutomationServer &shared();

    /// While another program has the port, it is tried again and again.
    void start(AppState &app, quint16 port = wellKnownPort);
    void stop();
    /// Called once it listens. Before, another program may answer at the port, so no client may be started for it.
    std::function<void()> onListening = [] {};
    void setTimeToAsk(std::chrono::milliseconds time) { m_listener.timeToAsk = time; }
    /// None while it does not listen.
    std::optional<quint16> port() const { return m_isListening ? std::optional(m_port) : std::nullopt; }

private:
    QCoro::Task<> listen(quint16 port, std::stop_token stop);
    void receive(LoopbackConnection *connection);
    void answer(LoopbackConnection *connection, const HTTPRequest &request) const;
    QCoro::Task<HTTPResponse> respond(HTTPRequest request) const;

    LoopbackListener m_listener;
    StopScope m_attempts;
    bool m_isListening = false;
    quint16 m_port = 0;
    QString m_authToken;
    QPointer<AppState> m_app;
};
