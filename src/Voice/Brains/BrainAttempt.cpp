/*
 * Puts one question to a brain and turns the streamed answer into a whole response or a single
 * failure. The transport that suits the configuration writes the body and reads each event into a
 * ReplyDraft, until the draft is complete, reports an error or the stream ends. After that a
 * cancellation counts before a failure, and a failure before the reply. Nothing is retried here;
 * the cause set in the failure is what BrainFailurePolicy::retryDelay later goes by. What is
 * learnt about a brain's way of beginning is kept in BrainTraits for the next attempt.
 */
#include "Voice/Brains/BrainAttempt.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Brains/Transports/BrainTransport.h"

using std::chrono::milliseconds;
using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// OnDevice has no case of its own and falls to the chat completions transport.
static const BrainTransport &transportOf(const BrainConfig &brain)
{
    if (brain.transport == BrainConfig::Subscription)
        return responsesTransport;
    return brain.transport == BrainConfig::AnthropicMessages ? anthropicMessagesTransport : chatCompletionsTransport;
}

static Http::Request httpRequest(const BrainConfig &brain, const Request &request)
{
    const BrainTransport &transport = transportOf(brain);
    Http::Request http = brain.request(transport.path, request.timeout);
    http.limitInAll = std::chrono::minutes(20); // a stream may stay alive without ever sending a word
    http.headers["Content-Type"] = "application/json";
    http.body = Json::text(transport.body(brain, request));
    return http;
}

/// Whether the request is built on another thread: pictures, pasted files and results of tools add up to megabytes.
static bool isLarge(const Request &request)
{
    constexpr qsizetype longestAtOnce = 50'000; // characters; more of them would hold up a frame
    qsizetype length = 0;
    // The length is captured by reference because it adds up over the messages: 30,000 characters
    // and then 25,000 make 55,000, so the second message makes the request large. A picture or a
    // tool result decides it at once, whatever its size.
    return std::ranges::any_of(request.messages, [&length](const BrainMessage &message) {
        length += message.text.size();
        return message.role == BrainMessage::Role::Tool || !message.images.isEmpty() || length > longestAtOnce;
    });
}

static QString brokenOff()
{
    return u"The reply broke off before it was complete."_s;
}

// A reply counts as empty if it has neither tool calls nor text other than white space. One that
// was cut off but has some text still passes as a response.
static BrainAttempt::Outcome outcomeOf(const ReplyDraft &reply)
{
    if (!reply.isComplete())
        return BrainFailure{{ClientError::Transport, brokenOff()}};
    const Response response = reply.response();
    const bool isEmpty = response.content.trimmed().isEmpty() && response.toolCalls.isEmpty();
    // Has to come before the plain empty case: retryDelay repeats an Empty failure at once, and
    // the same question would only run into the same limit again.
    if (isEmpty && response.isCutOff) {
        return BrainFailure{
            {ClientError::OutOfRoom,
             u"The model thought until its limit and had no room left to answer. Ask again in smaller steps, or choose another model in Settings → Brain."_s}};
    }
    if (isEmpty)
        return BrainFailure{{ClientError::Empty, u"The brain sent an empty reply."_s}};
    return response;
}

// `waited` is the time from the sending to the error. An Unreachable after 300 ms becomes
// Disconnected, for which retryDelay allows three retries; after 5 s it keeps the cause that
// ofHttp gave it.
static BrainFailure failureOf(const HttpError &error, const BrainConfig &brain, milliseconds waited)
{
    if (error.kind == HttpError::Cancelled)
        return BrainFailurePolicy::cancelled();
    BrainFailure failure = BrainFailurePolicy::ofHttp(error, brain.bearer, Platform::current().clock->now());
    // A laptop that has just woken has no network yet, and knows it at once. One that gets no answer needn't ask again.
    if (error.kind == HttpError::Unreachable && !brain.isLocal && waited < 2s)
        failure.cause = BrainFailure::Disconnected;
    if (brain.transport == BrainConfig::Subscription && failure.error.about == BrainComplaint::KeyRefused)
        failure.error.sentence +=
            u" — ChatGPT refused this sign-in. Sign in again, or add an API key in Settings → Brain."_s;
    return failure;
}

// The parameters are taken by value since the coroutine outlives the call that starts it. The
// references in the lambda below point to these copies, which stay in place while the other thread
// builds the request.
QCoro::Task<BrainAttempt::Outcome> BrainAttempt::run(BrainConfig brain, Request request, std::stop_token stop)
{
    const BrainTransport &transport = transportOf(brain);
    Http::Request http;
    if (isLarge(request))
        http = co_await Background::ResultOf([&brain, &request] { return httpRequest(brain, request); });
    else
        http = httpRequest(brain, request);

    // The draft must know beforehand whether this brain's text begins with thoughts; the value is
    // what an earlier reply has shown.
    ReplyDraft reply(request, BrainTraits::of(brain).beginsInThoughts);
    std::optional<BrainFailure> failure;
    // Taken after the body has been built, so that the work on a large request doesn't count as
    // waiting for the network.
    const milliseconds start = Platform::current().clock->elapsed();
    QCORO_FOREACH(const auto &event, Http::events(http, stop, Http::LastEvent::MayBeOpen)) {
        if (!event) {
            // Some local servers ignore the wish for a stream and answer all at once.
            if (event.error().answer.status == 200)
                transport.read(Json::parse(event.error().answer.body), reply);
            // An error found in the body tells more than the HTTP error and goes first. If the
            // body held a complete reply, no failure is set and outcomeOf takes over.
            if (reply.error())
                failure = BrainFailurePolicy::ofStream(*reply.error(), brain.bearer);
            else if (!reply.isComplete())
                failure = failureOf(event.error(), brain, Platform::current().clock->elapsed() - start);
            break;
        }
        // This end mark of OpenAI-style streams is no JSON, so it must be caught before the
        // parsing.
        if (event->data == "[DONE]") {
            reply.complete();
            break;
        }
        transport.read(Json::parse(event->data), reply);
        // Looked at before completeness, so that an event which brings an error and also ends the
        // reply counts as a failure.
        if (reply.error()) {
            failure = BrainFailurePolicy::ofStream(*reply.error(), brain.bearer);
            break;
        }
        // Leaves without waiting for the server to close the connection.
        if (reply.isComplete())
            break;
    }

    // A stop leaves a half-read stream, which would otherwise be reported as broken off. It also
    // discards a reply that was just completed.
    if (stop.stop_requested())
        co_return BrainFailurePolicy::cancelled();
    // Without text the draft can't tell how the brain begins, and the remembered value stays. A
    // reply that failed later on still counts.
    if (reply.hasText())
        BrainTraits::of(brain).beginsInThoughts = reply.beganInThoughts();
    if (!failure)
        co_return outcomeOf(reply);
    // A retry would begin the answer a second time after part of it has been handed out, so the
    // passing causes are overruled here.
    if (reply.hasText()) {
        if (failure->cause == BrainFailure::Disconnected) // the network was there, as part of the answer has come
            failure->error = {ClientError::Transport, brokenOff()};
        failure->cause = BrainFailure::Lasting;
    }
    co_return *failure;
}
