#include "Quota/UsageStripLayout.h"

#include "Quota/QuotaBillingDetail.h"
#include "Quota/QuotaMonitorPolicy.h"

#include <algorithm>

constexpr double fixedHeight = 46;
constexpr double rowHeight = 14;
constexpr double windowRowHeight = 12;

bool UsageStripLayout::showsContextLine(const ProviderQuota &quota, const std::set<QuotaProvider> &hidden)
{
    if (!quota.showsInUsageStrip() || hidden.contains(quota.provider))
        return false;
    if (quota.error && !quota.error->isEmpty())
        return true;
    // Whether there is a line depends on neither language nor time zone.
    return quota.provider != QuotaProvider::Grok && quota.isUsable()
        && QuotaBillingDetail::compactLine(quota.billing, QLocale::c(), QTimeZone::utc());
}

int UsageStripLayout::contextRowCount(const QMap<QuotaProvider, ProviderQuota> &quotas,
                                      const std::set<QuotaProvider> &hidden)
{
    return int(std::count_if(quotas.begin(), quotas.end(),
                             [&hidden](const ProviderQuota &quota) { return showsContextLine(quota, hidden); }));
}

bool UsageStripLayout::awaitsReading(const QMap<QuotaProvider, ProviderQuota> &quotas,
                                     const std::set<QuotaProvider> &hidden)
{
    return std::ranges::any_of(QuotaMonitorPolicy::monitored, [&](QuotaProvider provider) {
        return !quotas.contains(provider) && !hidden.contains(provider);
    });
}

double UsageStripLayout::height(const QMap<QuotaProvider, ProviderQuota> &quotas, const std::set<QuotaProvider> &hidden,
                                Options options)
{
    int rows = 0;
    int windowRows = 0;
    for (const ProviderQuota &quota : quotas) {
        if (!quota.showsInUsageStrip() || hidden.contains(quota.provider))
            continue;
        ++rows;
        if (options.showWindows && quota.isUsable())
            windowRows += int(quota.windows.size()) - 1;
    }
    if (rows == 0 && options.isRefreshing && awaitsReading(quotas, hidden))
        ++rows;
    if (!hidden.empty())
        rows += 1 + (options.hiddenExpanded ? int(hidden.size()) : 0);
    if (rows == 0)
        return 0;
    return fixedHeight + rowHeight * rows + windowRowHeight * windowRows
        + contextLineHeight * contextRowCount(quotas, hidden);
}
