#pragma once

#include "Platform/Network/Http.h"
#include "Quota/QuotaFetchError.h"

#include <QJsonObject>

/// Requests of the usage meters. Every status is an answer: the caller judges it.
namespace QuotaHTTP {

using Outcome = Result<HttpAnswer, QuotaFetchError>;

[[nodiscard]] QCoro::Task<Outcome> send(Http::Request request, std::stop_token stop);
[[nodiscard]] QCoro::Task<Outcome> get(QUrl url, HttpHeaders headers, std::stop_token stop = {});
[[nodiscard]] QCoro::Task<Outcome> postJSON(QUrl url, QJsonObject body);

/// The body of a successful answer. `ifRejected` is the sentence for a server that doesn't accept the sign-in.
Result<QByteArray, QuotaFetchError> body(const Outcome &outcome, const QString &ifRejected);

} // namespace QuotaHTTP
