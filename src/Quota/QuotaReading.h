#pragma once

#include "Platform/Result.h"
#include "Quota/ProviderQuota.h"
#include "Quota/QuotaFetchError.h"

#include <QCoroTask>

#include <stop_token>

/// What the fetchers of all providers make their records with.
namespace QuotaReading {

using Outcome = Result<ProviderQuota, QuotaFetchError>;

/// What a fetch that was stopped ends with, at once: the program may be gone.
inline const QuotaFetchError stopped{QuotaFetchError::Network, {}};

/// The record of a fetch that ends now; a failure is one too.
[[nodiscard]] QCoro::Task<ProviderQuota> record(QuotaProvider provider, QCoro::Task<Outcome> fetch,
                                                std::stop_token stop);

/// For a tool whose sign-in file is missing: it may also not be installed. Looks at the disk.
QuotaFetchError withoutSignIn(const QString &tool, const QString &file, const QString &sentence);

/// "ann@a.org · Pro", or the one that is known.
std::optional<QString> identity(const std::optional<QString> &email, const std::optional<QString> &plan);

/// "$12.34 / $20.00"
QString spending(qint64 spentCents, qint64 limitCents);
double percentOf(qint64 spentCents, qint64 limitCents);
double clampedPercent(double percent);

} // namespace QuotaReading
