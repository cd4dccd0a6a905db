#pragma once

#include "Platform/Result.h"
#include "Quota/ProviderQuota.h"
#include "Quota/QuotaFetchError.h"

/// What the fetchers of all providers make their records with.
namespace QuotaReading {

using Outcome = Result<ProviderQuota, QuotaFetchError>;

/// The record of a fetch that ends now; a failure is one too.
ProviderQuota record(QuotaProvider provider, const Outcome &outcome);

/// Those that are there, with a dot between; none if that is empty.
std::optional<QString> identity(const std::optional<QString> &email, const std::optional<QString> &plan);

/// "$12.34 / $20.00"
QString spending(qint64 spentCents, qint64 limitCents);
double percentOf(qint64 spentCents, qint64 limitCents);
double clampedPercent(double percent);

} // namespace QuotaReading
