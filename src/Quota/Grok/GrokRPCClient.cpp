#include "Quota/Grok/GrokRPCClient.h"

#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Quota/Grok/GrokQuotaFetcher.h"
#include "Settings/QuotaSettings.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr int methodNotFound = -32601;

static ChildProcess::Command agentMode(const QString &tool, QProcessEnvironment env)
{
    env.insert(u"HOME"_s, Platform::current().folders.home);
    return {.program = tool, .arguments = {u"agent"_s, u"stdio"_s}, .environment = env};
}

static QuotaFetchError refusal(const QString &method, const QJsonValue &error)
{
    const QString message = error["message"_L1].toString();
    if (error["code"_L1] == methodNotFound || message.startsWith("method not found"_L1, Qt::CaseInsensitive))
        return {QuotaFetchError::MethodUnavailable, u"Grok RPC: %1 unavailable on this CLI"_s.arg(method)};
    return {QuotaFetchError::ParseFailed, u"Grok RPC %1: %2"_s.arg(method, message)};
}

QString GrokRPCClient::findTool(const QProcessEnvironment &env)
{
    const QStringList places{GrokQuotaFetcher::grokHomeURL(env) + "/bin/grok"_L1, u"/opt/homebrew/bin/grok"_s,
                             u"/usr/local/bin/grok"_s};
    for (const QString &place : places) {
        if (const QFileInfo file(place); file.isFile() && file.isExecutable())
            return file.absoluteFilePath();
    }
    return {};
}

GrokRPCClient::GrokRPCClient(const QString &tool, QProcessEnvironment env)
    : m_run(agentMode(tool, std::move(env)), PipedProcess::Channel::Pipe)
{
}

QCoro::Task<GrokRPCClient::Reply> GrokRPCClient::initialize(std::stop_token stop)
{
    const QJsonObject files{{"readTextFile"_L1, false}, {"writeTextFile"_L1, false}};
    const QJsonObject capabilities{{"fs"_L1, files}, {"terminal"_L1, false}};
    return request(u"initialize"_s, {{"protocolVersion"_L1, "1"_L1}, {"clientCapabilities"_L1, capabilities}}, 6s,
                   std::move(stop));
}

QCoro::Task<GrokRPCClient::Reply> GrokRPCClient::fetchBillingResult(std::stop_token stop)
{
    const Reply result = co_await request(BrillhavenSettings::grokBillingMethod(), {}, 8s, stop);
    if (result && !result->isObject() && !result->isArray())
        co_return QuotaFetchError{QuotaFetchError::ParseFailed, u"Grok: billing result missing or malformed"_s};
    co_return result;
}

QCoro::Task<GrokRPCClient::Reply> GrokRPCClient::request(QString method, QJsonObject params,
                                                         std::chrono::seconds timeout, std::stop_token stop)
{
    const qint64 id = ++m_lastID;
    const QJsonObject call{{"jsonrpc"_L1, "2.0"_L1}, {"id"_L1, id}, {"method"_L1, method}, {"params"_L1, params}};
    if (!m_run.write(Json::text(call) + '\n'))
        co_return QuotaFetchError{QuotaFetchError::Network, u"Grok: RPC failed"_s};

    std::optional<QJsonValue> reply;
    const auto ending = co_await m_run.until([&] { return (reply = takeReply(id)).has_value(); }, timeout, stop);
    if (ending == ToolRun::Ending::TimedOut)
        co_return QuotaFetchError{QuotaFetchError::Timeout, "grok "_L1 + method};
    if (!reply)
        co_return QuotaFetchError{QuotaFetchError::Network, u"Grok: RPC stream ended without a reply"_s};
    if (const QJsonValue error = (*reply)["error"_L1]; error.isObject())
        co_return refusal(method, error);
    co_return (*reply)["result"_L1];
}

/// Notifications, and whatever else the tool prints, are dropped on the way.
std::optional<QJsonValue> GrokRPCClient::takeReply(qint64 id)
{
    for (qsizetype end = 0; (end = m_run.output.indexOf('\n')) >= 0;) {
        const QJsonValue message = Json::parse(m_run.output.first(end));
        m_run.output.remove(0, end + 1);
        if (Json::toWholeNumber(message["id"_L1]) == id)
            return message;
    }
    return std::nullopt;
}
