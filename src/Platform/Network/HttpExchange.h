#pragma once

#include "Platform/Network/HttpConnections.h"

#include <coroutine>
#include <functional>
#include <optional>
#include <utility>

/// One request on its way, and its answer piece by piece. It ends with the answer, by a limit, or when it is stopped.
class HttpExchange : public QObject
{
public:
    /// Why `request` must not go out, if there is a reason.
    static std::optional<HttpError> obstacle(const Http::Request &request, const std::stop_token &stop);

    HttpExchange(const Http::Request &request, std::stop_token stop);
    ~HttpExchange() override;

    /// `co_await exchange.more()` waits for the next piece of the body, small enough for one turn; false at its end.
    auto more()
    {
        struct More
        {
            HttpExchange &exchange;
            bool await_ready() const { return exchange.hasMoved(); }
            void await_suspend(std::coroutine_handle<> waiting) const { exchange.m_waiting = waiting; }
            bool await_resume() const { return !exchange.m_piece.isEmpty(); }
        };
        return More{*this};
    }
    QByteArray takePiece() { return std::exchange(m_piece, {}); }

    /// The answer with the rest of its body.
    QCoro::Task<Result<HttpAnswer, HttpError>> answer();

    /// After a whole answer that redirects to the same server: asks there. False for any other answer.
    bool followRedirect();

    bool isSuccess() const { return status() >= 200 && status() <= 299; }
    QByteArray header(const char *name) const { return m_reply->rawHeader(name); }
    QString server() const;

private:
    void begin();
    void sendUnlessToStranger();
    void sendOnceProxyIsKnown();
    void follow(HttpReply reply);
    int status() const;
    bool hasMoved();
    bool isProxysFault(QNetworkReply::NetworkError error) const;
    std::optional<HttpError> failure() const;

    Http::Request m_request;
    bool m_isHeldBack = false;
    bool m_isOverdue = false;
    QString m_distrust;
    QNetworkProxy m_proxy = QNetworkProxy::NoProxy;
    HttpReply m_reply;
    QByteArray m_piece;
    std::coroutine_handle<> m_waiting;
    std::stop_token m_stop;
    std::stop_callback<std::function<void()>> m_onStop;
};
