/*
 * Sends the requests of the usage meters and sorts what comes back. `get` and `postJSON` prepare a
 * request for `send`, which yields an answer of whatever status or a network error. `body` then
 * judges the status and turns an outcome into bytes or an error fit to show.
 */
#include "Quota/QuotaHTTP.h"

#include "Platform/Json.h"
#include "Platform/Text.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// A meter has room for a word: what follows the dash.
static QString sentenceWithShortForm(const HttpError &error)
{
    const QString shortForm = error.kind == HttpError::Unreachable ? u"offline"_s
        : error.kind == HttpError::TimedOut                        ? u"too slow"_s
        : error.kind == HttpError::Unsendable                      ? u"no connection"_s // a proxy lets nothing through
                                                                   : QString();
    // The sentence gives up its last character to the dash. `shortened` in QuotaLine.cpp looks for
    // this dash and prefers what follows it.
    return shortForm.isEmpty() ? error.sentence : error.sentence.chopped(1) + u" — "_s + shortForm;
}

QCoro::Task<QuotaHTTP::Outcome> QuotaHTTP::send(Http::Request request, std::stop_token stop)
{
    // Replaces a limit that the caller may have set.
    request.limitInAll = 30s;
    const auto answer = co_await Http::send(request, stop);
    if (answer)
        co_return *answer;
    // A refusal still carries an answer, and `body` needs its status to tell a rejected sign-in
    // from other errors.
    if (answer.error().kind == HttpError::Refused)
        co_return answer.error().answer;
    co_return QuotaFetchError{QuotaFetchError::Network, sentenceWithShortForm(answer.error())};
}

QCoro::Task<QuotaHTTP::Outcome> QuotaHTTP::get(QUrl url, HttpHeaders headers, std::stop_token stop)
{
    // Header names ignore case, so a caller's "accept" must also keep the default out.
    const auto isAccept = [](const QByteArray &name) { return name.toLower() == "accept"; };
    if (std::none_of(headers.keyBegin(), headers.keyEnd(), isAccept))
        headers["Accept"] = "application/json";
    return send({.url = std::move(url), .headers = std::move(headers)}, std::move(stop));
}

QCoro::Task<QuotaHTTP::Outcome> QuotaHTTP::postJSON(QUrl url, QJsonObject body)
{
    return send({.url = std::move(url), .headers = {{"Content-Type", "application/json"}}, .body = Json::text(body)},
                {});
}

/// What a refusal says to people.
static QString sentenceIn(const QByteArray &body)
{
    const QJsonValue answer = Json::parse(body);
    // The most specific place comes first. A key that is missing or holds an object reads as an
    // empty string and is passed over, so "error" may be an object or the sentence itself.
    for (const QJsonValue &sentence :
         {answer["error"_L1]["message"_L1], answer["message"_L1], answer["detail"_L1], answer["error"_L1]}) {
        if (!sentence.toString().trimmed().isEmpty())
            return sentence.toString().trimmed();
    }
    return Text::fromUtf8(body).value_or(QString());
}

Result<QByteArray, QuotaFetchError> QuotaHTTP::body(const Outcome &outcome, const QString &ifRejected)
{
    if (!outcome)
        return outcome.error();
    if (outcome->status == 401 || outcome->status == 403)
        return QuotaFetchError{QuotaFetchError::NotLoggedIn, ifRejected};
    // Whole-number division: 200 to 299 give 2.
    if (outcome->status / 100 != 2)
        return QuotaFetchError{QuotaFetchError::Http, sentenceIn(outcome->body), outcome->status};
    return outcome->body;
}
