#include "Quota/QuotaReading.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

QCoro::Task<ProviderQuota> QuotaReading::record(QuotaProvider provider, QCoro::Task<Outcome> fetch,
                                                std::stop_token stop)
{
    const Outcome outcome = co_await fetch;
    ProviderQuota quota = outcome ? *outcome
                                  : ProviderQuota{.error = outcome.error().errorDescription(),
                                                  .lacksTool = outcome.error().kind == QuotaFetchError::BinaryNotFound};
    quota.provider = provider;
    if (!stop.stop_requested())
        quota.updatedAt = Platform::current().clock->now();
    co_return quota;
}

QuotaFetchError QuotaReading::withoutSignIn(const QString &tool, const QString &file, const QString &sentence)
{
    const bool isThere = QFileInfo::exists(Paths::parent(file)) || !ChildProcess::find(tool).isEmpty();
    return {isThere ? QuotaFetchError::NotLoggedIn : QuotaFetchError::BinaryNotFound, sentence};
}

std::optional<QString> QuotaReading::identity(const std::optional<QString> &email, const std::optional<QString> &plan)
{
    const QString line = email && plan ? *email + u" · "_s + *plan : email.value_or(plan.value_or(QString()));
    return line.isEmpty() ? std::nullopt : std::optional(line);
}

QString QuotaReading::spending(qint64 spentCents, qint64 limitCents)
{
    return QString::asprintf("$%.2f / $%.2f", double(spentCents) / 100, double(limitCents) / 100);
}

double QuotaReading::percentOf(qint64 spentCents, qint64 limitCents)
{
    return limitCents > 0 ? clampedPercent(double(spentCents) / double(limitCents) * 100) : 0;
}

double QuotaReading::clampedPercent(double percent)
{
    return std::clamp(percent, 0.0, 100.0);
}
