/*
 * Reads a text scale with a wider test before the usual clamping, and keeps a set of providers as
 * a list of words.
 */
#include "Settings/IslandSettings.h"

namespace BrillhavenSettings {

double TextScaleSetting::operator()() const
{
    const double stored = liveStore().number(key).value_or(byDefault);
    // With uiTextScale, 0.4 reads as 1, but 0.6 is clamped to 0.85.
    return stored < 0.5 || stored > 2 ? byDefault : NumberSetting::operator()();
}

std::set<QuotaProvider> ProviderSetSetting::operator()() const
{
    std::set<QuotaProvider> providers;
    for (const QString &name : liveStore().texts(key).value_or(QStringList())) {
        if (const auto provider = QuotaProviders::fromRawValue(name))
            providers.insert(*provider);
    }
    return providers;
}

void ProviderSetSetting::set(const std::set<QuotaProvider> &providers) const
{
    QStringList names;
    for (const QuotaProvider provider : providers)
        names << QuotaProviders::rawValue(provider);
    // The set is ordered by enum case; sorting by word makes the stored list independent of that
    // order.
    names.sort();
    persist(names, key);
}

} // namespace BrillhavenSettings
