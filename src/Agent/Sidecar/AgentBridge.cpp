#include "Agent/Sidecar/AgentBridge.h"

#include "Platform/Background.h"
#include "Platform/Force.h"
#include "Platform/Json.h"
#include "Platform/Network/Http.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/PrivateFile.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto tokenMemory = 2s;

/// What the bridges share.
struct Sidecar
{
    QUrl baseURL{u"http://127.0.0.1:9876"_s};
    QString cachedToken;
    std::optional<Clock::Duration> cachedTokenAt;
};

QCoro::Task<QString> bearerToken(Force force, std::stop_token stop)
{
    Sidecar &sidecar = Platform::current().shared<Sidecar>();
    const Clock::Duration now = Platform::current().clock->elapsed();
    if (force == Force::No && sidecar.cachedTokenAt && now - *sidecar.cachedTokenAt < tokenMemory)
        co_return sidecar.cachedToken;

    QString token = qEnvironmentVariable("BRILLHAVEN_AGENT_TOKEN").trimmed();
    if (token.isEmpty()) {
        const QString path = BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/agent-sidecar.token"_L1;
        token = co_await Background::ResultOf([path] {
            PrivateFile::closeToOthers(path);
            return Text::fromUtf8(Files::read(path).value_or(QByteArray())).value_or(QString()).trimmed();
        });
    }
    if (!stop.stop_requested()) {
        sidecar.cachedToken = token;
        sidecar.cachedTokenAt = now;
    }
    co_return token;
}

/// Refused unless the port is the user's own: a request carries the token, and often the brain's key.
QCoro::Task<Result<Http::Request, AgentBridgeError>> requestFor(QString path, std::chrono::milliseconds limit,
                                                                Force freshToken, std::stop_token stop)
{
    Http::Request request{.url = AgentBridge::baseURL().resolved(QUrl(path)), .limit = limit};
    const QString token = co_await bearerToken(freshToken, stop);
    const auto port = quint16(request.url.port());
    const auto listener = co_await Background::ResultOf([port] { return LoopbackPort::listener(port); });
    if (listener == LoopbackPort::Listener::Nobody)
        co_return AgentBridgeError{u"Nothing listens on port %1."_s.arg(port)};
    if (listener == LoopbackPort::Listener::Stranger)
        co_return AgentBridgeError{u"Port %1 belongs to another user of this computer; nothing was sent."_s.arg(port)};
    if (!token.isEmpty())
        request.headers["Authorization"] = "Bearer " + token.toUtf8();
    co_return request;
}

QJsonObject bodyOf(const AgentBridge::Run &run)
{
    QJsonObject body{{"task"_L1, run.task}};
    if (run.cwd && !run.cwd->isEmpty())
        body["cwd"_L1] = *run.cwd;
    if (run.brain && !run.brain->isEmpty())
        body["brain"_L1] = *run.brain;
    const QString engine = run.engine.value_or(QString()).trimmed();
    body["engine"_L1] = engine.isEmpty() ? Cases::rawValue(BrillhavenSettings::orchestratorEngine()) : engine;
    if (!run.tools) {
        body["tools"_L1] = false;
        body["mode"_L1] = "complete"_L1;
    }
    return body;
}

AgentBridgeError errorOf(const HttpError &error)
{
    if (error.answer.status == 0)
        return {error.sentence};
    return {u"Agent sidecar HTTP %1: %2"_s.arg(QString::number(error.answer.status),
                                               Text::fromUtf8(error.answer.body).value_or(QString()))};
}

} // namespace

bool AgentEventDTO::endsRun() const
{
    const QString phase = stream == "lifecycle"_L1 ? data["phase"_L1].toString() : QString();
    return stream == "error"_L1 || phase == "end"_L1 || phase == "error"_L1;
}

QUrl &AgentBridge::baseURL()
{
    return Platform::current().shared<Sidecar>().baseURL;
}

QCoro::Task<std::optional<AgentBridge::HealthSnapshot>> AgentBridge::healthSnapshot()
{
    // Most users have no sidecar, and it is looked for again and again.
    if (LoopbackPort::isClosed(quint16(baseURL().port())))
        co_return std::nullopt;
    const std::stop_token stop = m_life.token();
    const auto request = co_await requestFor(u"/health"_s, 1500ms, Force::No, stop);
    if (!request)
        co_return std::nullopt;
    const auto answer = co_await Http::send(*request, stop);
    const QJsonValue health = answer ? Json::parse(answer->body) : QJsonValue();
    if (!health.isObject())
        co_return std::nullopt;
    co_return HealthSnapshot{.ok = health["ok"_L1].toBool(true)};
}

QCoro::Task<Result<AgentStartResponse, AgentBridgeError>> AgentBridge::start(Run run, std::stop_token stop)
{
    const QByteArray body = Json::text(bodyOf(run));
    const auto allowed = co_await requestFor(u"/run"_s, 30s, Force::No, stop);
    if (!allowed)
        co_return allowed.error();
    Http::Request request = *allowed;
    request.headers["Content-Type"] = "application/json";
    request.body = body;
    const auto answer = co_await Http::send(request, stop);
    if (!answer)
        co_return errorOf(answer.error());

    const QJsonObject reply = Json::parse(answer->body).toObject();
    AgentStartResponse started{.internHint = Json::as<QString>(reply["intern"_L1])};
    if (!Json::read(reply, "runId"_L1, started.runId, "sessionId"_L1, started.sessionId))
        co_return AgentBridgeError{u"Failed to decode agent response"_s};
    co_return started;
}

QCoro::Task<> AgentBridge::streamEvents(QString runId, std::function<void(const AgentEventDTO &)> onEvent,
                                        std::stop_token stop, std::chrono::milliseconds limit)
{
    const QString path = "/events?runId="_L1 + QString::fromLatin1(QUrl::toPercentEncoding(runId));
    const auto allowed = co_await requestFor(path, 600s, Force::Yes, stop);
    if (!allowed)
        co_return;
    Http::Request request = *allowed;
    request.headers["Cache-Control"] = "no-cache";
    request.limitInAll = limit;
    QCORO_FOREACH(const auto &frame, Http::events(request, stop, Http::LastEvent::MayBeOpen)) {
        if (!frame)
            co_return;
        AgentEventDTO event;
        if (Json::read(Json::parse(frame->data).toObject(), "stream"_L1, event.stream, "data"_L1, event.data))
            onEvent(event);
    }
}
