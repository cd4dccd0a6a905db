/*
 * Fetches readings from the providers whose meters are not hidden and publishes each one as it
 * arrives. A refresh asks m_quotaGate for a token, and that token later ends the run, either in
 * finishRun or, when the watchdog fires, in abandonRunIfExpired. Whichever the gate accepts clears
 * the refreshing flag and the status, and starts another run if the gate asks for one. Hiding or
 * showing a meter changes the settings that both the choice of providers and the storing of
 * readings go by.
 */
#include "App/Quotas/QuotaState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "Platform/Platform.h"
#include "Quota/QuotaFetchers.h"
#include "Quota/QuotaMonitorPolicy.h"
#include "Settings/IslandSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QuotaFetchers &fetchers()
{
    return Platform::current().shared<QuotaFetchers>();
}

// A provider without a fetcher is left out as well, since fetchAndStore looks it up with at() and
// relies on an entry.
static QList<QuotaProvider> visibleProviders()
{
    const std::set<QuotaProvider> hidden = BrillhavenSettings::hiddenQuotaProviders();
    QList<QuotaProvider> visible;
    for (const QuotaProvider provider : QuotaMonitorPolicy::monitored) {
        if (!hidden.contains(provider) && fetchers().byProvider.contains(provider))
            visible << provider;
    }
    return visible;
}

using Store = std::function<void(const ProviderQuota &)>;

// The parameters are taken by value because the coroutine outlives the call: references could
// dangle once it is suspended.
static QCoro::Task<ProviderQuota> fetchAndStore(QuotaProvider provider, Store store, std::stop_token stop)
{
    const ProviderQuota quota = co_await fetchers().byProvider.at(provider)(stop);
    // A stopped run must not publish late readings. The reading is still returned, so the caller's
    // list stays complete.
    if (!stop.stop_requested())
        store(quota);
    co_return quota;
}

static QCoro::Task<QList<ProviderQuota>> fetchSideBySide(QList<QuotaProvider> providers, Store store,
                                                         std::stop_token stop)
{
    // A QCoro::Task starts running when it is created, so this loop sets all fetches going at
    // once. The second loop only collects the results, in the order of the providers.
    std::vector<QCoro::Task<ProviderQuota>> fetches;
    for (const QuotaProvider provider : providers)
        fetches.push_back(fetchAndStore(provider, store, stop));
    QList<ProviderQuota> fetched;
    for (QCoro::Task<ProviderQuota> &fetch : fetches)
        fetched << co_await fetch;
    co_return fetched;
}

void QuotaState::refreshProviderQuotasIfStale(Force force)
{
    Clock &clock = *Platform::current().clock;
    const QList<QuotaProvider> visible = visibleProviders();
    if (visible.isEmpty())
        return;
    // Only those whose reading is old: a provider that is signed out is asked again and again, and Claude's probe costs a
    // request each time.
    QList<QuotaProvider> due = visible;
    // Without force, a provider is skipped only if nobody is signing in to it, it has a reading on
    // screen and its last try, even a failed one, is not stale.
    due.removeIf([&](QuotaProvider provider) {
        return force == Force::No && provider != m_awaitedProvider && providerQuotas().contains(provider)
            && !QuotaMonitorPolicy::isStale(m_lastFetched.value(provider, providerQuotas()[provider]), clock.now());
    });
    const auto token = m_quotaGate.request(force, !due.isEmpty(), clock.elapsed());
    if (!token)
        return;

    setProviderQuotasRefreshing(true);
    if (force == Force::Yes)
        m_status.show(StatusHold::Importance::Work, u"Refreshing usage…"_s);
    const std::stop_token stop = m_fetchRun.renew();
    // The extra second lets the gate see the run as expired when the callback asks: a run begun at
    // t is checked at t + longestRun + 1 s.
    m_watchdog.start(clock, QuotaRefreshGate::longestRun + 1s, [this, token] { abandonRunIfExpired(*token); });
    // Each reading is shown as it comes, since one provider's tool may hang.
    const auto store = [this](const ProviderQuota &quota) { storeQuota(quota); };
    QCoro::connect(fetchSideBySide(due, store, stop), this,
                   [this, token, force](const QList<ProviderQuota> &fetched) { finishRun(*token, fetched, force); });
}

void QuotaState::storeQuota(const ProviderQuota &quota)
{
    if (!visibleProviders().contains(quota.provider)) // the meter may have been hidden meanwhile
        return;
    // Noted before the check below, so that a reading that isn't shown still counts as the last
    // try.
    m_lastFetched[quota.provider] = quota;
    ProviderQuotas quotas = providerQuotas();
    if (!QuotaMonitorPolicy::replaces(quota, quotas.value(quota.provider)))
        return;
    quotas[quota.provider] = quota;
    setProviderQuotas(std::move(quotas));
}

void QuotaState::finishRun(long token, const QList<ProviderQuota> &fetched, Force force)
{
    // No value means that the gate doesn't accept this token, so nothing is touched. Rerun::No
    // does end the run, but starts no other.
    const auto rerun = m_quotaGate.finish(token);
    if (!rerun)
        return;
    m_watchdog.cancel();
    setProviderQuotasRefreshing(false);
    setProviderQuotasLastRefresh(Platform::current().clock->now());
    if (const auto outcome = QuotaMonitorPolicy::outcomeLine(fetched); outcome && force == Force::Yes)
        m_app.activity()->tellNews(*outcome);
    m_status.end();
    // Comes last, because a new run sets the flag, the status and the watchdog again, and the
    // clean-up above would undo that.
    if (rerun == QuotaRefreshGate::Rerun::Yes)
        refreshProviderQuotasIfStale(Force::Yes);
}

void QuotaState::abandonRunIfExpired(long token)
{
    const auto rerun = m_quotaGate.abandonIfExpired(token, Platform::current().clock->elapsed());
    if (!rerun)
        return;
    // Keeps fetches that answer late from storing their readings. The time of the last refresh
    // stays as it was, since this run didn't finish.
    m_fetchRun.stop();
    setProviderQuotasRefreshing(false);
    m_status.end();
    if (rerun == QuotaRefreshGate::Rerun::Yes)
        refreshProviderQuotasIfStale(Force::Yes);
}

void QuotaState::hideQuotaMonitor(QuotaProvider provider)
{
    std::set<QuotaProvider> hidden = BrillhavenSettings::hiddenQuotaProviders();
    hidden.insert(provider);
    // Saved before the reading is removed: storeQuota checks this setting, so a fetch under way
    // can't bring the meter back.
    BrillhavenSettings::hiddenQuotaProviders.set(hidden);
    ProviderQuotas quotas = providerQuotas();
    quotas.remove(provider);
    setProviderQuotas(std::move(quotas));
    setQuotaMonitorRevision(quotaMonitorRevision() + 1);
    m_app.activity()->setStatusMessage(u"Hid %1 usage"_s.arg(displayName(provider)));
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Usage hide "_L1 + displayName(provider));
}

void QuotaState::showQuotaMonitor(QuotaProvider provider)
{
    std::set<QuotaProvider> hidden = BrillhavenSettings::hiddenQuotaProviders();
    hidden.erase(provider);
    BrillhavenSettings::hiddenQuotaProviders.set(hidden);
    setQuotaMonitorRevision(quotaMonitorRevision() + 1);
    if (hidden.empty())
        setQuotaHiddenExpanded(false);
    m_app.activity()->setStatusMessage(u"Showing %1 usage"_s.arg(displayName(provider)));
    // Force makes every visible provider due, not just the one shown again.
    refreshProviderQuotasIfStale(Force::Yes);
}
