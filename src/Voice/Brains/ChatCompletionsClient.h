#pragma once

#include "Platform/Result.h"
#include "Voice/Brains/BrainConfig.h"

#include <QJsonArray>
#include <QJsonObject>

#include <functional>

/// Asks any brain a question: one shape of request and one of response, whatever its provider speaks.
/// The tasks belong to the main thread.
namespace ChatCompletionsClient {

using Brain = OrchestratorBrainScope::Snapshot;

struct Request
{
    QJsonArray messages; ///< in the shape of chat completions, like `tools`
    QJsonArray tools;
    QString modelOverride;
    double temperature = 0.5;
    int maxTokens = 900;
    std::chrono::milliseconds timeout = std::chrono::seconds(30); ///< the longest silence of the server
    std::function<void()> onFirstDelta;
    std::function<void(const QString &)> onDelta; ///< no piece comes twice
    Brain brain = OrchestratorBrainScope::effective(); ///< also bound while the callbacks run
};

struct ToolCall
{
    QString id;
    QString name;
    QString argumentsJSON;
    QJsonObject arguments; ///< empty if the model wrote no object
};

struct Response
{
    QString content;
    QList<ToolCall> toolCalls;
    QJsonObject rawMessage; ///< in the shape of chat completions, ready to be sent back
};

struct ClientError
{
    enum Kind {
        MissingCredentials,
        BadURL,
        Refused, ///< by the provider, with a status or inside its stream
        Transport,
        Empty,
        Unavailable, ///< the on-device model
        Cancelled,
    };
    Kind kind;
    QString sentence; ///< never holds a credential
    int status = 0;
};

struct Health
{
    bool online = false;
    bool isLocal = false;
    QString model;
    QString detail;
    QString footerLabel;
};

using ChatResult = Result<Response, ClientError>;

/// Asks again after a passing failure, as long as no piece has been handed out.
[[nodiscard]] QCoro::Task<ChatResult> chatBody(Request request, std::stop_token stop = {});
/// Its failures have been through this already.
ClientError mapTransportError(const HttpError &error);

BrainConfig config(const Brain &brain = OrchestratorBrainScope::effective());
bool isConfigured(const Brain &brain = OrchestratorBrainScope::effective());
/// Describes the brain of the settings to the agent sidecar. It holds the credential.
[[nodiscard]] QCoro::Task<QJsonObject> sidecarBrainPayload(std::stop_token stop = {});

/// A brain that can't be reached is a result like any other.
[[nodiscard]] QCoro::Task<Health> probe(std::stop_token stop = {}, Brain brain = OrchestratorBrainScope::effective());
/// Empty if the local server does not answer.
[[nodiscard]] QCoro::Task<QStringList> listLocalModels(std::stop_token stop = {});
/// Opens the connection that the next question will use.
void warmConnection(const Brain &brain = OrchestratorBrainScope::effective());

} // namespace ChatCompletionsClient
