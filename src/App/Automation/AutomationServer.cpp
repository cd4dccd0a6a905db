/*
 * Serves the automation API on a loopback port. start() leads to listen(), which waits and tries
 * again while the port is taken. Once it is bound, receive() gives a new connection its own
 * reader, answer() passes the complete request to respond(), and the response goes out when that
 * coroutine ends. respond() checks requests against m_port and m_authToken, so listen() sets both
 * before it calls onListening.
 */
#include "App/Automation/AutomationServer.h"

#include "App/AppState.h"
#include "App/Automation/AutomationAccessPolicy.h"
#include "App/Automation/AutomationChatRoute.h"
#include "App/Automation/AutomationReports.h"
#include "App/Automation/AutomationToken.h"
#include "App/Automation/HTTPRequestReader.h"
#include "Channels/UndeliveredAnswers.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Network/LoopbackConnection.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

AutomationServer::AutomationServer()
{
    connect(&m_listener, &LoopbackListener::connected, this, &AutomationServer::receive);
    connect(&m_listener, &LoopbackListener::waiting,
            [](const QString &error) { log("[Automation] listener waiting: "_L1 + error); });
}

AutomationServer &AutomationServer::shared()
{
    return Platform::current().shared<AutomationServer>();
}

// A second call while it listens only exchanges the state; the port argument is then ignored.
void AutomationServer::start(AppState &app, quint16 port)
{
    m_app = &app;
    if (!m_isListening)
        listen(port, m_attempts.renew());
}

QCoro::Task<> AutomationServer::listen(quint16 port, std::stop_token stop)
{
    m_authToken = AutomationToken::loadOrCreateAuthToken();
    bool wasStranger = false;
    auto bound = m_listener.listen(port);
    if (!bound)
        log(u"[Automation] failed to bind :%1 — %2"_s.arg(port).arg(bound.error()));
    // If one round finds a stranger at the port, wasStranger stays true in later rounds, whoever
    // holds the port then. A bind at the first try skips the loop and keeps the token.
    while (!bound) {
        const auto holder = co_await Background::ResultOf([port] { return LoopbackPort::listener(port); });
        wasStranger = wasStranger || holder == LoopbackPort::Listener::Stranger;
        co_await Platform::current().clock->sleep(5s, stop);
        // Checked before the next bind, or a server stopped during the wait would begin to listen
        // after all.
        if (stop.stop_requested())
            co_return;
        bound = m_listener.listen(port);
    }
    if (wasStranger) // programs that took the stranger for Brillhaven have shown it their token
        m_authToken = AutomationToken::renew();
    m_isListening = true;
    m_port = *bound;
    log(u"[Automation] loopback chat API ready on http://127.0.0.1:%1 (POST /v1/chat)"_s.arg(m_port));
    onListening();
}

void AutomationServer::stop()
{
    m_attempts.stop();
    m_listener.close();
    m_isListening = false;
}

void AutomationServer::receive(LoopbackConnection *connection)
{
    connect(connection, &LoopbackConnection::failed,
            [](const QString &error) { log("[Automation] recv error: "_L1 + error); });
    // The reader lives in the lambda, so it keeps the bytes of its own connection from one signal
    // to the next.
    connect(connection, &LoopbackConnection::received, this,
            [this, connection, reader = HTTPRequestReader()](const QByteArray &bytes) mutable {
                static const HTTPResponse tooLarge{HTTPResponse::PayloadTooLarge, R"({"error":"payload too large"})"};
                if (const auto request = reader.add(bytes))
                    answer(connection, *request);
                else if (reader.isOversized())
                    connection->answerAndClose(tooLarge.bytes());
            });
}

void AutomationServer::answer(LoopbackConnection *connection, const HTTPRequest &request) const
{
    connection->holdForAnswer();
    // The connection is the context: if it is gone before the response is ready, the response is
    // dropped. A chat turn can last long enough for that.
    QCoro::connect(respond(request), connection,
                   [connection](const HTTPResponse &response) { connection->answerAndClose(response.bytes()); });
}

// Takes the request by value, since the coroutine can outlive the caller's. The order of the
// checks counts: Host and Origin first, then health, which needs no token, then the token, and the
// state after that.
QCoro::Task<HTTPResponse> AutomationServer::respond(HTTPRequest request) const
{
    // Ignores the case of the method but not that of the path. A known path with another method
    // ends in NotFound, such as GET on /v1/chat.
    const auto gets = [&request](QLatin1StringView path) {
        return request.path == path && request.method.toUpper() == "GET"_L1;
    };
    if (!AutomationAccessPolicy::isTrustedLoopback(request, m_port))
        co_return {HTTPResponse::Forbidden, R"({"error":"forbidden"})"};
    if (gets("/v1/health"_L1) || gets("/health"_L1))
        co_return HTTPResponse::of(AutomationReports::health());
    if (!AutomationAccessPolicy::isAuthorized(request, m_authToken))
        co_return {HTTPResponse::Unauthorized, R"({"error":"unauthorized","message":"Bearer token required"})"};
    // Null before start() and again once the AppState is destroyed.
    if (!m_app)
        co_return {HTTPResponse::ServiceUnavailable, R"({"error":"app not ready"})"};
    if (gets("/v1/performance"_L1))
        co_return HTTPResponse::of(AutomationReports::performance(*m_app));
    if (gets("/v1/status"_L1))
        co_return HTTPResponse::of(AutomationReports::status(*m_app));
    if (request.path == "/v1/chat"_L1 && request.method.toUpper() == "POST"_L1)
        co_return co_await AutomationChatRoute::respondToChat(request.body, m_app);
    if (gets("/v1/undelivered"_L1))
        co_return HTTPResponse::of({{"answers"_L1, UndeliveredAnswers::shared().waiting()}});
    if (request.path == "/v1/delivered"_L1 && request.method.toUpper() == "POST"_L1) {
        // The client gets ok whether or not an answer was kept under this id.
        UndeliveredAnswers::shared().forget(Json::parse(request.body)["id"_L1].toString());
        co_return HTTPResponse::of({{"ok"_L1, true}});
    }
    co_return {HTTPResponse::NotFound, R"({"error":"not found"})"};
}
