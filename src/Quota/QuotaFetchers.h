#pragma once

#include "Quota/ProviderQuota.h"

#include <QCoroTask>
#include <QProcessEnvironment>

#include <functional>
#include <map>
#include <stop_token>

/// How the usage of each provider is read. One without a fetcher has no meter.
struct QuotaFetchers
{
    /// Never blocks. A failure stands in the record's `error`.
    using Fetch = std::function<QCoro::Task<ProviderQuota>(std::stop_token)>;

    std::map<QuotaProvider, Fetch> byProvider;

    /// The real ones, which read the sign-ins of the tools where `env` says they are.
    void install(const QProcessEnvironment &env);
};
