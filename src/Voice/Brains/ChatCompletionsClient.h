#pragma once

#include "Platform/Result.h"
#include "Voice/Brains/BrainComplaint.h"
#include "Voice/Brains/BrainConfig.h"
#include "Voice/Brains/BrainMessage.h"

#include <QJsonArray>

#include <functional>

/// Asks any brain a question: one shape of request and one of response, whatever its provider speaks.
/// The tasks belong to the main thread.
namespace ChatCompletionsClient {

using Brain = OrchestratorBrainScope::Snapshot;

struct Request
{
    QList<BrainMessage> messages;
    QJsonArray tools; ///< in the shape of chat completions
    QString modelOverride;
    double temperature = 0.5;
    int maxTokens = 900; ///< of the answer
    int roomToThink = 8000; ///< more tokens, since a model's thoughts count too
    std::chrono::milliseconds timeout = std::chrono::seconds(30); ///< the longest silence of the server
    std::function<void()> onFirstDelta;
    std::function<void(const QString &)> onDelta; ///< no piece comes twice
    std::function<void()> onRestart; ///< the pieces so far were thoughts, and the answer begins only now
    Brain brain = OrchestratorBrainScope::effective(); ///< also in force while the callbacks run
};

using ToolCall = BrainToolCall;

struct Response
{
    QString content; ///< without the model's thoughts
    QList<ToolCall> toolCalls;
    QString thoughts; ///< only if the service sends them apart from the text
    bool isCutOff = false; ///< at the limit of tokens
    bool isBlind = false; ///< there were pictures, which the brain can't see
    bool hasReadAll = true; ///< false if some of the user's words or of the tools' results had to be left out
    QStringList cutResults; ///< what it was shown of the tools' results that were too long
    QString standIn; ///< the model that has answered in place of the chosen one, at the user's other account
};

struct ClientError
{
    enum Kind {
        MissingCredentials,
        BadURL,
        Refused, ///< by the provider, with a status or inside its stream
        Transport,
        Empty,
        OutOfRoom, ///< it thought until the limit of tokens
        TooLong, ///< for the model's window, however much is left out
        Unavailable, ///< the on-device model
        Cancelled,
    };
    Kind kind;
    QString sentence; ///< never holds a credential
    int status = 0;
    QString wait = {}; ///< in words, how long the service wants to be left alone; empty if it didn't say
    BrainComplaint about = BrainComplaint::Other;

    /// The brain works, and only had no words: one that thinks for long may have no room left for them.
    bool hasAnswered() const { return kind == Empty || kind == OutOfRoom; }
};

struct Health
{
    bool online = false;
    bool isLocal = false;
    QString model;
    QString detail;
    QString footerLabel;
    bool mayAnswer = online; ///< true also where only a question would show it
    bool isUntested = false; ///< nothing speaks against it
};

using ChatResult = Result<Response, ClientError>;

/// Asks again after a passing failure, as long as no piece has been handed out.
[[nodiscard]] QCoro::Task<ChatResult> chatBody(Request request, std::stop_token stop = {});
/// The failures of `chatBody` have been through this already.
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
