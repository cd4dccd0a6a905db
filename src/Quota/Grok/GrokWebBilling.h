#pragma once

#include "Platform/Network/Http.h"
#include "Quota/QuotaFetchError.h"

#include <QDateTime>

/// The billing call of Grok's web site, over gRPC-web. The layout of its messages is not published, so the numbers are
/// picked by what they look like.
namespace GrokWebBilling {

struct Snapshot
{
    double usedPercent = 0;
    std::optional<QDateTime> resetsAt;

    bool operator==(const Snapshot &) const = default;
};

using Outcome = Result<Snapshot, QuotaFetchError>;

inline constexpr QStringView teamUsageNotExposed = u"Grok: team usage not exposed by this billing surface";

[[nodiscard]] QCoro::Task<Outcome> fetch(QString accessToken, std::stop_token stop);
Outcome parse(const HttpAnswer &answer, const QDateTime &now);

} // namespace GrokWebBilling
