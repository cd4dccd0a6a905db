#include "Quota/QuotaHTTP.h"

#include "Platform/Json.h"

#include <algorithm>

using namespace std::chrono_literals;

static QCoro::Task<QuotaHTTP::Outcome> send(Http::Request request, std::stop_token stop)
{
    request.limit = 20s;
    request.limitInAll = 30s;
    const auto answer = co_await Http::send(request, stop);
    if (answer)
        co_return *answer;
    if (answer.error().kind == HttpError::Refused)
        co_return answer.error().answer;
    co_return QuotaFetchError{QuotaFetchError::Network, answer.error().sentence};
}

QCoro::Task<QuotaHTTP::Outcome> QuotaHTTP::get(QUrl url, HttpHeaders headers, std::stop_token stop)
{
    const auto isAccept = [](const QByteArray &name) { return name.toLower() == "accept"; };
    if (std::none_of(headers.keyBegin(), headers.keyEnd(), isAccept))
        headers["Accept"] = "application/json";
    return send({.url = std::move(url), .headers = std::move(headers)}, std::move(stop));
}

QCoro::Task<QuotaHTTP::Outcome> QuotaHTTP::postJSON(QUrl url, QJsonObject body, std::stop_token stop)
{
    return send({.url = std::move(url), .headers = {{"Content-Type", "application/json"}}, .body = Json::text(body)},
                std::move(stop));
}
