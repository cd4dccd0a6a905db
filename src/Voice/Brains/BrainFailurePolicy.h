#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

#include <QDateTime>

#include <optional>

/// The question was too long for the model. A number that the server doesn't tell is 0.
struct BrainOverflow
{
    int window = 0; ///< in tokens, for question and answer together
    int question = 0;
};

/// Why one attempt to ask a brain failed, and what that means for another.
struct BrainFailure
{
    enum Cause {
        Lasting,
        Busy,
        LoadingModel, ///< a server on the user's machine that has just been started
        Disconnected, ///< before anything came: likely the server had just closed a connection that we had kept open
    };

    ChatCompletionsClient::ClientError error;
    Cause cause = Lasting;
    std::optional<std::chrono::milliseconds> retryAfter = {};
    std::optional<BrainOverflow> overflow = {};
};

namespace BrainFailurePolicy {

/// `secret` is struck from whatever the server said.
BrainFailure ofHttp(const HttpError &error, const QString &secret, const QDateTime &now);
/// An error inside a stream that began well: a text, or an object with a message.
BrainFailure ofStream(const QJsonValue &error, const QString &secret);
BrainFailure cancelled();
/// Whether a web page came in place of the service's answer: from a proxy, or a network that wants a sign-in.
bool isWebPage(const HttpAnswer &answer);

/// How long to wait before the next attempt; none if there is to be none.
std::optional<std::chrono::milliseconds> retryDelay(const BrainFailure &failure, int retriesSoFar);

} // namespace BrainFailurePolicy
