#include "Quota/Codex/CodexQuotaFetcher.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Quota/QuotaDates.h"
#include "Quota/QuotaHTTP.h"
#include "Settings/QuotaSettings.h"

using namespace CodexQuotaFetcher;
using namespace Qt::StringLiterals;

namespace {

struct Window
{
    double usedPercent = 0;
    std::optional<qint64> limitWindowSeconds;
    std::optional<double> resetAt;

    static std::optional<Window> fromJson(const QJsonObject &object)
    {
        const auto usedPercent = Json::as<double>(object["used_percent"_L1]);
        if (!usedPercent)
            return std::nullopt;
        return Window{*usedPercent, Json::as<qint64>(object["limit_window_seconds"_L1]),
                      Json::as<double>(object["reset_at"_L1])};
    }

    QuotaWindow labelled(const QString &usualLabel) const
    {
        return {.label = limitWindowSeconds ? quotaWindowLabel(*limitWindowSeconds) : usualLabel,
                .usedPercent = usedPercent,
                .resetsAt = QuotaDates::fromUnixSeconds(resetAt)};
    }
};

QCoro::Task<QuotaReading::Outcome> askForUsage(QProcessEnvironment env, std::stop_token stop)
{
    auto credentials = co_await Background::ResultOf([env] { return loadCredentials(env); });
    if (!stop.stop_requested() && credentials && needsRefresh(*credentials, Platform::current().clock->now()))
        credentials = co_await refresh(*credentials, authFileURL(env));
    if (stop.stop_requested())
        co_return QuotaReading::stopped;
    if (!credentials)
        co_return credentials.error();

    HttpHeaders headers{{"Authorization", "Bearer " + credentials->accessToken.toUtf8()}, {"User-Agent", "Quillmere"}};
    if (const QString account = credentials->accountId.value_or(QString()); !account.isEmpty())
        headers["ChatGPT-Account-Id"] = account.toUtf8();
    const QUrl usageURL(BrillhavenSettings::codexUsageOrigin() + "/backend-api/wham/usage"_L1);
    const auto answer = co_await QuotaHTTP::get(usageURL, headers, stop);
    const auto body = QuotaHTTP::body(answer, u"Codex: session expired — run `codex login`"_s);
    co_return body ? quota(*body) : body.error();
}

} // namespace

QuotaReading::Outcome CodexQuotaFetcher::quota(const QByteArray &usageResponse)
{
    const QJsonObject usage = Json::parse(usageResponse).toObject();
    const auto planType = Json::as<QString>(usage["plan_type"_L1]);
    const auto email = Json::as<QString>(usage["email"_L1]);
    const QJsonObject credits = usage["credits"_L1].toObject();
    const auto balance = Json::as<QString>(credits["balance"_L1]);
    std::optional<QJsonObject> rateLimit;
    std::optional<Window> primary, secondary;
    // What has another type than usual is left out, and the rest is shown.
    bool isWhole = Json::read(usage, "rate_limit"_L1, rateLimit);
    isWhole &= Json::read(rateLimit.value_or(QJsonObject()), "primary_window"_L1, primary);
    isWhole &= Json::read(rateLimit.value_or(QJsonObject()), "secondary_window"_L1, secondary);
    // An answer without any known member would make the meter vanish without a word.
    const bool isKnown = planType || email || rateLimit || !credits.isEmpty();
    if (!isKnown || (!isWhole && !primary && !secondary))
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Codex: usage response not decodable"_s};

    ProviderQuota quota;
    if (primary)
        quota.windows << primary->labelled(u"5h"_s);
    if (secondary)
        quota.windows << secondary->labelled(u"Week"_s);
    if (credits["has_credits"_L1].toBool() && balance && !balance->isEmpty() && *balance != "0"_L1
        && !quota.windows.isEmpty())
        quota.windows.first().detail = "credits "_L1 + *balance;
    quota.identity = QuotaReading::identity(email, !email && planType ? Text::capitalized(*planType) : planType);
    return quota;
}

QCoro::Task<ProviderQuota> CodexQuotaFetcher::fetch(QProcessEnvironment env, std::stop_token stop)
{
    return QuotaReading::record(QuotaProvider::Codex, askForUsage(std::move(env), stop), stop);
}
