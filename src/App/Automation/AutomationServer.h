#pragma once

#include "App/Automation/HTTPRequest.h"
#include "App/Automation/HTTPResponse.h"
#include "Platform/Network/LoopbackListener.h"

#include <QCoroTask>
#include <QPointer>

#include <optional>

class AppState;

/// Answers other programs of this machine over HTTP, one request a connection.
class AutomationServer : public QObject
{
public:
    static constexpr quint16 wellKnownPort = 19877;

    AutomationServer();
    static AutomationServer &shared();

    /// Failures are logged, and the program runs on without the API.
    void start(AppState &app, quint16 port = wellKnownPort);
    void stop();
    void setTimeToAsk(std::chrono::milliseconds time) { m_listener.timeToAsk = time; }
    /// None while it does not listen.
    std::optional<quint16> port() const { return m_isListening ? std::optional(m_port) : std::nullopt; }

private:
    void receive(LoopbackConnection *connection);
    void answer(LoopbackConnection *connection, const HTTPRequest &request) const;
    QCoro::Task<HTTPResponse> respond(HTTPRequest request) const;

    LoopbackListener m_listener;
    bool m_isListening = false;
    quint16 m_port = 0;
    QString m_authToken;
    QPointer<AppState> m_app;
};
