#pragma once

#include "Quota/QuotaReading.h"

#include <QCoroTask>
#include <QProcessEnvironment>

#include <stop_token>

/// The billing cycle of the user's Cursor plan, asked for with the web session that the editor keeps.
namespace CursorQuotaFetcher {

[[nodiscard]] QCoro::Task<ProviderQuota> fetch(QProcessEnvironment env, std::stop_token stop);

QString stateDBURL(const QProcessEnvironment &env);
QuotaReading::Outcome quota(const QByteArray &usageSummary, const std::optional<QString> &email,
                            const std::optional<QString> &fallbackPlan);

} // namespace CursorQuotaFetcher
