#pragma once

#include "Platform/Network/ServerSentEvents.h"
#include "Platform/Result.h"

#include <QByteArray>
#include <QCoroAsyncGenerator>
#include <QCoroTask>
#include <QMap>
#include <QString>
#include <QUrl>

#include <chrono>
#include <stop_token>

using HttpHeaders = QMap<QByteArray, QByteArray>;

/// What a server said.
struct HttpAnswer
{
    int status = 0;
    HttpHeaders headers; ///< names in lower case
    QByteArray body;
};

struct HttpError
{
    enum Kind {
        Refused,      ///< the server answered, but not with success (2xx)
        Unreachable,  ///< no such server, or it takes no connection
        Disconnected, ///< the connection broke; whether the server has acted is unknown
        TimedOut,
        Untrusted, ///< no secure connection
        Oversized,
        Unsendable,
        Cancelled,
    };
    Kind kind;
    QString sentence;
    HttpAnswer answer; ///< the answer of a server that refused; its status is 0 in all other cases
};

/// Requests to web servers. They keep no cookies, cache or sign-ins, and follow redirects only to the same server,
/// so that keys stay with it. Main thread only.
namespace Http {

constexpr qsizetype largestBody = 32 * 1024 * 1024;

enum Method { Get, Post, Head };

struct Request
{
    QUrl url;
    Method method = Get;
    HttpHeaders headers;
    QByteArray body; ///< makes it a POST
    std::chrono::milliseconds limit = std::chrono::seconds(20); ///< the longest wait for more data
    std::chrono::milliseconds limitInAll{}; ///< if not set: twice `limit`, and none for a stream of events
};

[[nodiscard]] QCoro::Task<Result<HttpAnswer, HttpError>> send(Request request, std::stop_token stop);

/// Whether the last event of a stream counts if no blank line follows it. Browsers drop such an event; some servers
/// mean it.
enum class LastEvent { MustBeClosed, MayBeOpen };

/// The events of a stream as they arrive, then the failure if it did not end well:
///
///     QCORO_FOREACH(const auto &event, Http::events(request, stop)) {
///         if (!event)
///             co_return event.error();
///         lines << event->data;
///     }
///
/// Leaving the loop ends the request. The loop waits: ask what is still true, as after every `co_await`.
[[nodiscard]] QCoro::AsyncGenerator<Result<ServerSentEvent, HttpError>> events(
    Request request, std::stop_token stop, LastEvent last = LastEvent::MustBeClosed);

} // namespace Http
