#include "Quota/Grok/GrokWebBilling.h"

#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Quota/Grok/ProtobufScan.h"
#include "Quota/QuotaHTTP.h"
#include "Quota/QuotaReading.h"
#include "Settings/QuotaSettings.h"

#include <QtEndian>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

using Path = ProtobufScan::Path;

struct Frames
{
    QList<QByteArrayView> data; ///< none if the framing is broken anywhere
    HttpHeaders trailers;
};

QuotaFetchError unusable(const QString &sentence)
{
    return {QuotaFetchError::ParseFailed, sentence};
}

QuotaFetchError rejected()
{
    return {QuotaFetchError::NotLoggedIn, u"Grok: web session rejected — run `grok login`"_s};
}

void readTrailers(QByteArrayView payload, HttpHeaders &trailers)
{
    for (const QString &line : Text::fromUtf8(payload).value_or(QString()).split(u'\n')) {
        if (const qsizetype colon = line.indexOf(u':'); colon >= 0)
            trailers[line.first(colon).trimmed().toLower().toUtf8()] = line.sliced(colon + 1).toUtf8();
    }
}

Frames framesOf(QByteArrayView body)
{
    constexpr qsizetype headSize = 5;
    Frames frames;
    while (body.size() >= headSize) {
        const qsizetype length = qFromBigEndian<quint32>(body.data() + 1);
        if (length > body.size() - headSize)
            break;
        const QByteArrayView payload = body.sliced(headSize, length);
        if (body.front() & 0x80)
            readTrailers(payload, frames.trailers);
        else
            frames.data << payload;
        body = body.sliced(headSize + length);
    }
    if (!body.isEmpty())
        frames.data.clear();
    return frames;
}

QString decodedField(const HttpHeaders &fields, const QByteArray &name)
{
    static const Expression badEscape(u"%(?![0-9A-Fa-f]{2})");
    const QByteArray value = fields.value(name).trimmed();
    if (QString::fromLatin1(value).contains(badEscape))
        return {};
    return Text::fromUtf8(QByteArray::fromPercentEncoding(value)).value_or(QString());
}

std::optional<QuotaFetchError> failureIn(const HttpHeaders &fields)
{
    constexpr qint64 failedPrecondition = 9;
    constexpr qint64 unauthenticated = 16;
    const qint64 status = Text::toWholeNumber(decodedField(fields, "grpc-status")).value_or(0);
    const QString message = decodedField(fields, "grpc-message");
    if (status == 0)
        return std::nullopt;
    if (status == unauthenticated)
        return rejected();
    if (status == failedPrecondition && message.startsWith("no personal team"_L1, Qt::CaseInsensitive))
        return unusable(GrokWebBilling::teamUsageNotExposed.toString());
    return unusable(u"Grok billing RPC failed (%1): %2"_s.arg(QString::number(status), message));
}

std::optional<double> usagePercent(const ProtobufScan &scan)
{
    auto candidates = scan.fixed32Fields;
    candidates.removeIf(
        [](const auto &field) { return !(field.path.last() == 1 && field.value >= 0 && field.value <= 100); });
    if (candidates.isEmpty())
        return std::nullopt;
    const auto depthAndOrder = [](const auto &field) { return std::pair(field.path.size(), field.order); };
    return std::abs(std::ranges::min(candidates, {}, depthAndOrder).value);
}

std::optional<QDateTime> resetDate(const ProtobufScan &scan, const QDateTime &now)
{
    auto candidates = scan.varintFields;
    candidates.removeIf([&now](const auto &field) {
        return field.value < 1'700'000'000 || field.value > 2'100'000'000
            || qint64(field.value) <= now.toSecsSinceEpoch();
    });
    if (candidates.isEmpty())
        return std::nullopt;
    const auto placeAndTime = [](const auto &field) { return std::pair(field.path != Path{1, 5, 1}, field.value); };
    return QDateTime::fromSecsSinceEpoch(qint64(std::ranges::min(candidates, {}, placeAndTime).value), Qt::UTC);
}

bool hasUsagePeriod(const ProtobufScan &scan)
{
    return std::ranges::any_of(scan.varintFields, [](const auto &field) {
        return field.path.mid(0, 2) == Path{1, 6}
        || (field.path == Path{1, 8, 1} && (field.value == 1 || field.value == 2));
    });
}

} // namespace

GrokWebBilling::Outcome GrokWebBilling::parse(const HttpAnswer &answer, const QDateTime &now)
{
    if (answer.status == 401 || answer.status == 403)
        return rejected();
    if (answer.status != 200)
        return QuotaFetchError{QuotaFetchError::Http, Text::fromUtf8(answer.body.left(400)).value_or(QString()),
                               answer.status};
    Frames frames = framesOf(answer.body);
    for (const HttpHeaders &fields : {answer.headers, frames.trailers}) {
        if (const auto failure = failureIn(fields))
            return *failure;
    }

    if (std::ranges::all_of(frames.data, &QByteArrayView::isEmpty) && ProtobufScan::looksLikeMessage(answer.body))
        frames.data = {answer.body};
    if (frames.data.isEmpty())
        return unusable(u"Grok: empty billing response"_s);
    const ProtobufScan scan = ProtobufScan::of(frames.data);
    const auto resetsAt = resetDate(scan, now);
    if (const auto percent = usagePercent(scan))
        return Snapshot{*percent, resetsAt};
    if (scan.fixed32Fields.isEmpty() && resetsAt && hasUsagePeriod(scan))
        return unusable(u"Grok: signed in, but no usage numbers yet — run `grok login`, then Retry"_s);
    return unusable(u"Grok: could not locate usage percent in billing response"_s);
}

QCoro::Task<GrokWebBilling::Outcome> GrokWebBilling::fetch(QString accessToken, std::stop_token stop)
{
    const QString origin = BrillhavenSettings::grokWebOrigin();
    const Http::Request request{.url = QUrl(origin + "/grok_api_v2.GrokBuildBilling/GetGrokCreditsConfig"_L1),
                                .headers = {{"Authorization", "Bearer " + accessToken.toUtf8()},
                                            {"Origin", origin.toUtf8()},
                                            {"Referer", origin.toUtf8() + "/?_s=usage"},
                                            {"Accept", "*/*"},
                                            {"Content-Type", "application/grpc-web+proto"},
                                            {"x-grpc-web", "1"},
                                            {"x-user-agent", "connect-es/2.1.1"},
                                            {"User-Agent", "Brillhaven"}},
                                .body = QByteArray::fromHex("00 00000002 0800"), // one frame: field 1 is 0
                                .limit = 15s};
    const auto answer = co_await QuotaHTTP::send(request, stop);
    if (!answer || stop.stop_requested())
        co_return answer ? QuotaReading::stopped : answer.error();
    const QDateTime now = Platform::current().clock->now();
    co_return co_await Background::ResultOf([answer, now] { return parse(*answer, now); });
}
