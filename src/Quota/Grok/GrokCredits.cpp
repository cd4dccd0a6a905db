#include "Quota/Grok/GrokQuotaFetcher.h"

#include "Platform/Json.h"
#include "Quota/QuotaDates.h"

using namespace Qt::StringLiterals;

namespace {

using OptionalText = std::optional<QString>;

/// Grok leaves zeros out: "{}" is no cents.
struct CentValue
{
    qint64 val = 0;

    static std::optional<CentValue> fromJson(const QJsonObject &object)
    {
        std::optional<qint64> val;
        return Json::read(object, "val"_L1, val) ? std::optional(CentValue{val.value_or(0)}) : std::nullopt;
    }
};

/// The older form of the document has some members one level down; here they are beside the others.
struct CreditsConfig
{
    std::optional<double> creditUsagePercent;
    OptionalText periodType, periodStart, periodEnd, billingPeriodStart, billingPeriodEnd, topUpMethod;
    std::optional<CentValue> monthlyLimit, used, onDemandCap, onDemandUsed, prepaidBalance;
    std::optional<bool> isUnifiedBillingUser;

    static std::optional<CreditsConfig> fromJson(const QJsonObject &object);
};

std::optional<CreditsConfig> CreditsConfig::fromJson(const QJsonObject &object)
{
    CreditsConfig config;
    std::optional<QJsonObject> period, cycle, usage;
    OptionalText cycleStart, cycleEnd;
    std::optional<CentValue> totalUsed;
    const bool isRead = Json::read(object, "creditUsagePercent"_L1, config.creditUsagePercent, "used"_L1, config.used)
        && Json::read(object, "currentPeriod"_L1, period, "billingCycle"_L1, cycle, "usage"_L1, usage)
        && Json::read(object, "billingPeriodStart"_L1, config.billingPeriodStart, "billingPeriodEnd"_L1,
                      config.billingPeriodEnd)
        && Json::read(object, "monthlyLimit"_L1, config.monthlyLimit, "prepaidBalance"_L1, config.prepaidBalance)
        && Json::read(object, "onDemandCap"_L1, config.onDemandCap, "onDemandUsed"_L1, config.onDemandUsed)
        && Json::read(object, "isUnifiedBillingUser"_L1, config.isUnifiedBillingUser, "topUpMethod"_L1,
                      config.topUpMethod)
        && Json::read(period.value_or(QJsonObject()), "type"_L1, config.periodType, "start"_L1, config.periodStart,
                      "end"_L1, config.periodEnd)
        && Json::read(cycle.value_or(QJsonObject()), "billingPeriodStart"_L1, cycleStart, "billingPeriodEnd"_L1,
                      cycleEnd)
        && Json::read(usage.value_or(QJsonObject()), "totalUsed"_L1, totalUsed);
    if (!config.billingPeriodEnd)
        config.billingPeriodEnd = cycleEnd;
    if (!config.used)
        config.used = totalUsed;
    return isRead ? std::optional(config) : std::nullopt;
}

constexpr QStringView creditsConfigKeys[] = {u"creditUsagePercent",   u"currentPeriod",  u"billingPeriodEnd",
                                             u"billingPeriodStart",   u"onDemandCap",    u"onDemandUsed",
                                             u"isUnifiedBillingUser", u"prepaidBalance", u"productUsage",
                                             u"monthlyLimit",         u"used",           u"usage",
                                             u"billingCycle"};

/// Some sources send the config without the object around it.
QJsonValue configIn(const QJsonObject &document)
{
    const bool isBare = !document.contains("config"_L1)
        && std::ranges::any_of(creditsConfigKeys, [&document](QStringView key) { return document.contains(key); });
    return isBare ? document : document["config"_L1];
}

std::optional<QDateTime> firstDate(const OptionalText &preferred, const OptionalText &other = {})
{
    return QuotaDates::parse(preferred.value_or(other.value_or(QString())));
}

OptionalText periodLabel(const OptionalText &type)
{
    if (!type)
        return std::nullopt;
    if (type->contains("week"_L1, Qt::CaseInsensitive))
        return u"Week"_s;
    return type->contains("month"_L1, Qt::CaseInsensitive) ? u"Month"_s : u"Credits"_s;
}

QList<QuotaWindow> spendingWindow(const QString &label, std::optional<CentValue> spent, std::optional<CentValue> limit,
                                  const std::optional<QDateTime> &resetsAt)
{
    if (!spent || !limit || limit->val < 1)
        return {};
    return {{label, QuotaReading::percentOf(spent->val, limit->val), resetsAt,
             QuotaReading::spending(spent->val, limit->val)}};
}

QList<QuotaWindow> includedWindow(const CreditsConfig &config, const OptionalText &label,
                                  const std::optional<QDateTime> &resetsAt)
{
    if (config.creditUsagePercent)
        return {{label.value_or(u"Credits"_s), QuotaReading::clampedPercent(*config.creditUsagePercent), resetsAt}};
    const auto monthEnd = firstDate(config.billingPeriodEnd);
    return spendingWindow(u"Month"_s, config.used, config.monthlyLimit, monthEnd ? monthEnd : resetsAt);
}

QList<QuotaWindow> productWindows(const QJsonValue &productUsage, const std::optional<QDateTime> &resetsAt)
{
    QList<QuotaWindow> windows;
    for (const QJsonObject &product : Json::as<QList<QJsonObject>>(productUsage).value_or(QList<QJsonObject>())) {
        const auto percent = Json::as<double>(product["usagePercent"_L1]);
        if (!percent)
            continue;
        QString label = product["product"_L1].toString().trimmed();
        if (label.startsWith("PRODUCT_"_L1))
            label = label.sliced(8).replace(u'_', u' ');
        windows << QuotaWindow{label.isEmpty() ? u"Product"_s : label, QuotaReading::clampedPercent(*percent),
                               resetsAt};
    }
    return windows;
}

std::optional<QuotaBillingContext> billingContext(const CreditsConfig &config, const OptionalText &label,
                                                  const std::optional<QDateTime> &resetsAt)
{
    QuotaBillingContext context{.periodLabel = label,
                                .periodStart = firstDate(config.periodStart, config.billingPeriodStart),
                                .resetsAt = resetsAt,
                                .isUnified = config.isUnifiedBillingUser.value_or(false)};
    if (config.prepaidBalance)
        context.prepaidCents = config.prepaidBalance->val;
    if (config.topUpMethod && !config.topUpMethod->isEmpty())
        context.topUpMethod = config.topUpMethod;
    return context == QuotaBillingContext() ? std::nullopt : std::optional(context);
}

} // namespace

Result<GrokQuotaFetcher::ParsedCredits, QuotaFetchError> GrokQuotaFetcher::parseCredits(const QJsonValue &document,
                                                                                        const Credentials &credentials)
{
    const QJsonValue raw = configIn(document.toObject());
    if (document.isObject() && (raw.isUndefined() || raw.isNull()))
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Grok: credits response has no config"_s};
    const auto config = Json::as<CreditsConfig>(raw);
    if (!config)
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Grok: credits response not decodable"_s};

    const OptionalText label = periodLabel(config->periodType);
    const auto resetsAt = firstDate(config->periodEnd, config->billingPeriodEnd);
    const ProviderQuota quota{.identity = identityLine(credentials),
                              .windows = includedWindow(*config, label, resetsAt)
                                  + spendingWindow(u"On-demand"_s, config->onDemandUsed, config->onDemandCap, resetsAt)
                                  + productWindows(raw["productUsage"_L1], resetsAt),
                              .billing = billingContext(*config, label, resetsAt)};
    return ParsedCredits{quota, label, resetsAt};
}

std::optional<QString> GrokQuotaFetcher::identityLine(const Credentials &credentials)
{
    return QuotaReading::identity(credentials.email,
                                  credentials.authMode == u"oidc"_s ? u"SuperGrok"_s : credentials.authMode);
}
