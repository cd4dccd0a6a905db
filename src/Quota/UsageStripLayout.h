#pragma once

#include "Quota/ProviderQuota.h"

#include <QMap>

#include <set>

/// How much room the usage strip takes.
namespace UsageStripLayout {

inline constexpr double contextLineHeight = 12;

struct Options
{
    bool hiddenExpanded = false;
    bool isRefreshing = false;
    bool showWindows = false;
};

/// The line of billing facts below a provider's meters, or of what went wrong.
bool showsContextLine(const ProviderQuota &quota, const std::set<QuotaProvider> &hidden);
int contextRowCount(const QMap<QuotaProvider, ProviderQuota> &quotas, const std::set<QuotaProvider> &hidden);

/// Whether a meter's first reading is still to come. Later ones are fetched unseen while there is no meter to show.
bool awaitsReading(const QMap<QuotaProvider, ProviderQuota> &quotas, const std::set<QuotaProvider> &hidden);

/// 0 if there is nothing to show.
double height(const QMap<QuotaProvider, ProviderQuota> &quotas, const std::set<QuotaProvider> &hidden, Options options);

} // namespace UsageStripLayout
