#include "Platform/Network/HttpDownload.h"

#include "Platform/Background.h"
#include "Platform/Network/HttpExchange.h"

#include <QFile>

using namespace Qt::StringLiterals;

static QCoro::Task<std::optional<HttpError>> append(QString path, QByteArray bytes)
{
    co_return co_await Background::ResultOf([path, bytes]() -> std::optional<HttpError> {
        QFile file(path);
        if (file.open(QFile::Append) && file.write(bytes) == bytes.size() && file.flush())
            return std::nullopt;
        return HttpError{HttpError::Oversized, u"The download could not be saved: %1."_s.arg(file.errorString())};
    });
}

static QCoro::Task<Result<HttpAnswer, HttpError>> downloadOnce(Http::Request request, QString path,
                                                               std::function<void(qint64)> progress,
                                                               std::stop_token stop)
{
    constexpr qsizetype batch = 512 * 1024;
    if (const auto obstacle = HttpExchange::obstacle(request, stop))
        co_return *obstacle;

    HttpExchange exchange(request, stop);
    QByteArray unwritten;
    qint64 written = 0;
    for (bool hasMore = true; hasMore;) {
        hasMore = co_await exchange.more();
        if (!exchange.isSuccess())
            break;
        unwritten += exchange.takePiece();
        if (hasMore && unwritten.size() < batch)
            continue;
        written += unwritten.size();
        if (const auto failure = co_await append(path, std::exchange(unwritten, {})))
            co_return *failure;
        if (!stop.stop_requested())
            progress(written);
    }
    co_return co_await exchange.answer();
}

QCoro::Task<Result<int, HttpError>> Http::download(Request request, QString path, std::function<void(qint64)> progress,
                                                   std::stop_token stop)
{
    request.headers.insert("Accept-Encoding", "identity");
    for (int redirects = 0;; ++redirects) {
        const auto answer = co_await downloadOnce(request, path, progress, stop);
        if (answer)
            co_return answer->status;

        const HttpAnswer &refusal = answer.error().answer;
        const QByteArray location = refusal.headers.value("location");
        const QUrl next = request.url.resolved(QUrl::fromEncoded(location));
        const bool staysSecure = next.scheme() == "https"_L1 || next.scheme() == request.url.scheme();
        if (refusal.status / 100 != 3 || location.isEmpty() || !staysSecure || redirects == 10)
            co_return answer.error();
        request.url = next;
    }
}
