/*
 * Turns the quota state into the rows and flags that the side column shows. The constructor routes
 * changes of that state, and of whether the island is open, into follow(), which sorts the
 * monitored providers into shown and hidden lines and publishes them. Each call works from the
 * whole current state, so it doesn't matter which signal led to it.
 */
#include "Notch/Quotas/QuotaStackModel.h"

#include "Notch/AppForQml.h"
#include "Platform/Platform.h"
#include "Quota/QuotaDisplay.h"
#include "Quota/QuotaMonitorPolicy.h"
#include "Quota/UsageQuotaWindowPolicy.h"
#include "Quota/UsageStripLayout.h"
#include "Settings/IslandSettings.h"

QuotaStackModel::QuotaStackModel()
{
    for (const auto signal : {&QuotaState::providerQuotasChanged, &QuotaState::providerQuotasRefreshingChanged,
                              &QuotaState::providerQuotasLastRefreshChanged, &QuotaState::quotaMonitorRevisionChanged,
                              &QuotaState::pinQuotaWindowsChanged, &QuotaState::usageWindowsHoveredChanged})
        connect(AppForQml::state->quotas(), signal, this, &QuotaStackModel::follow);
    // Opening the island must run follow() again, since figures that changed while it was closed
    // may have been skipped.
    connect(this, &QuotaStackModel::isShownChanged, this, &QuotaStackModel::follow);
}

void QuotaStackModel::follow()
{
    const QuotaState &state = *AppForQml::state->quotas();
    const std::set<QuotaProvider> hiddenProviders = BrillhavenSettings::hiddenQuotaProviders();
    const QuotaLine::Viewing viewing{
        .showWindows = UsageQuotaWindowPolicy::showsDetail(state.pinQuotaWindows(), state.usageWindowsHovered()),
        .now = Platform::current().clock->now()};

    QList<QuotaLine> shown, hidden;
    for (const QuotaProvider provider : QuotaMonitorPolicy::monitored) {
        // A provider that isn't hidden and has no quota worth showing lands in neither list.
        if (hiddenProviders.contains(provider))
            hidden << QuotaLine{.id = rawValue(provider), .provider = provider, .name = displayName(provider)};
        else if (const ProviderQuota quota = state.providerQuotas().value(provider); quota.showsInUsageStrip())
            shown << QuotaLine::of(quota, viewing);
    }
    const bool mayGetMeter = state.providerQuotasRefreshing() && shown.isEmpty()
        && UsageStripLayout::awaitsReading(state.providerQuotas(), hiddenProviders);
    // Rows are added while the island is closed, so that they needn't be laid out as it opens. New figures can wait.
    QStringList rows;
    // The empty id marks the border: with A shown and B hidden the rows are A, empty, B, but with
    // both shown they are A, B, empty, so hiding a meter counts as a change.
    for (const QuotaLine &line : shown + QList{QuotaLine()} + hidden)
        rows << line.id;
    if (!isShown() && rows == m_rows && mayGetMeter == isChecking())
        return;
    m_rows = rows;
    m_lines.assign(shown);
    m_hidden.assign(hidden);
    setShowWindows(viewing.showWindows);
    setIsRefreshing(state.providerQuotasRefreshing());
    setIsChecking(mayGetMeter);
    setHasContent(!shown.isEmpty() || !hidden.isEmpty() || isChecking());
    const auto lastRefresh = state.providerQuotasLastRefresh();
    setAge(lastRefresh ? QuotaDisplay::relativeAge(lastRefresh, viewing.now) : QString());
}

#include "moc_QuotaStackModel.cpp"
