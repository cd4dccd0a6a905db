#pragma once

#include "Quota/ProviderQuota.h"

#include <QCoroTask>

#include <functional>
#include <map>
#include <stop_token>

/// How the usage of each provider is read. One without a fetcher has no meter, and none has a fetcher yet.
struct QuotaFetchers
{
    /// Never blocks. A failure stands in the record's `error`.
    using Fetch = std::function<QCoro::Task<ProviderQuota>(std::stop_token)>;

    std::map<QuotaProvider, Fetch> byProvider;
};
