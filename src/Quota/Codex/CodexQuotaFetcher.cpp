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
        Window window;
        const bool isRead = Json::read(object, "used_percent"_L1, window.usedPercent, "limit_window_seconds"_L1,
                                       window.limitWindowSeconds, "reset_at"_L1, window.resetAt);
        return isRead ? std::optional(window) : std::nullopt;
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
    std::optional<QString> planType, email, balance;
    std::optional<QJsonObject> rateLimit, credits;
    std::optional<Window> primary, secondary;
    std::optional<bool> hasCredits;
    const bool isRead = Json::read(usage, "plan_type"_L1, planType, "email"_L1, email, "rate_limit"_L1, rateLimit,
                                   "credits"_L1, credits)
        && Json::read(rateLimit.value_or(QJsonObject()), "primary_window"_L1, primary, "secondary_window"_L1, secondary)
        && Json::read(credits.value_or(QJsonObject()), "has_credits"_L1, hasCredits, "balance"_L1, balance);
    // An answer in which we know nothing would make the meter vanish without a word.
    if (!isRead || !(planType || email || rateLimit || credits))
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Codex: usage response not decodable"_s};

    ProviderQuota quota;
    if (primary)
        quota.windows << primary->labelled(u"5h"_s);
    if (secondary)
        quota.windows << secondary->labelled(u"Week"_s);
    if (hasCredits == true && balance && !balance->isEmpty() && *balance != "0"_L1 && !quota.windows.isEmpty())
        quota.windows.first().detail = "credits "_L1 + *balance;
    quota.identity = QuotaReading::identity(email, !email && planType ? Text::capitalized(*planType) : planType);
    return quota;
}

QCoro::Task<ProviderQuota> CodexQuotaFetcher::fetch(QProcessEnvironment env, std::stop_token stop)
{
    return QuotaReading::record(QuotaProvider::Codex, askForUsage(std::move(env), stop), stop);
}
