#include "Platform/Network/Http.h"

#include "Platform/Network/HttpExchange.h"

#include <QCoroTimer>
#include <QDeadlineTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The longest answers of language models are far smaller.
constexpr qsizetype largestStream = 256 * 1024 * 1024;

// A fast server sends thousands of events at once. After so long the windows get their turn.
constexpr auto longestTurn = 2ms;

static QCoro::Task<> beginNextTurn(QDeadlineTimer *turn)
{
    co_await QCoro::sleepFor(0ms);
    turn->setRemainingTime(longestTurn, Qt::PreciseTimer);
}

QCoro::Task<Result<HttpAnswer, HttpError>> Http::send(Request request, std::stop_token stop)
{
    if (const auto obstacle = HttpExchange::obstacle(request, stop))
        co_return *obstacle;

    if (request.limitInAll == 0ms)
        request.limitInAll = 2 * request.limit;
    HttpExchange exchange(request, stop);
    auto answer = co_await exchange.answer();
    for (int redirects = 0; redirects < 5 && exchange.followRedirect(); ++redirects)
        answer = co_await exchange.answer();
    co_return answer;
}

QCoro::AsyncGenerator<Result<ServerSentEvent, HttpError>> Http::events(Request request, std::stop_token stop,
                                                                       LastEvent last)
{
    if (const auto obstacle = HttpExchange::obstacle(request, stop)) {
        co_yield *obstacle;
        co_return;
    }

    // A compressed stream may hold events back until there is more to compress.
    request.headers.insert({{"Accept", "text/event-stream"}, {"Accept-Encoding", "identity"}});
    HttpExchange exchange(request, stop);
    ServerSentEvents events;
    QDeadlineTimer turn(longestTurn, Qt::PreciseTimer);
    qsizetype size = 0;
    while (co_await exchange.more()) {
        const QByteArray type = exchange.header("Content-Type");
        if (!exchange.isSuccess() || type.startsWith("application/json") || type.startsWith("text/html"))
            break;
        const QByteArray piece = exchange.takePiece();
        size += piece.size();
        const QList<ServerSentEvent> complete = events.read(piece);
        for (const ServerSentEvent &event : complete) {
            if (stop.stop_requested())
                break;
            co_yield event;
            if (turn.hasExpired())
                co_await beginNextTurn(&turn);
        }
        if (turn.hasExpired()) // comments and a line without end take time too
            co_await beginNextTurn(&turn);
        if (events.pendingSize() > largestBody || size > largestStream) {
            const QString sentence =
                size > largestStream ? u"%1 sends without end."_s : u"An event from %1 is too large."_s;
            co_yield HttpError{HttpError::Oversized, sentence.arg(exchange.server())};
            co_return;
        }
    }

    const auto rest = co_await exchange.answer();
    if (!rest)
        co_yield rest.error();
    else if (!rest->body.isEmpty())
        co_yield HttpError{HttpError::Refused, u"The server at %1 sent no stream."_s.arg(exchange.server()), *rest};
    else if (const auto event = events.takeUnclosed(); event && last == LastEvent::MayBeOpen)
        co_yield *event;
}
