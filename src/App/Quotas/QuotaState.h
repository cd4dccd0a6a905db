#pragma once

#include "App/Activity/StatusHold.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Quota/ProviderQuota.h"
#include "Quota/QuotaRefreshGate.h"

#include <QMap>

class AppState;

using ProviderQuotas = QMap<QuotaProvider, ProviderQuota>;

/// How much of the user's subscriptions is used up.
class QuotaState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool pinQuotaWindows READ pinQuotaWindows WRITE setPinQuotaWindows NOTIFY pinQuotaWindowsChanged)
    Q_PROPERTY(bool usageWindowsHovered READ usageWindowsHovered WRITE setUsageWindowsHovered NOTIFY
                   usageWindowsHoveredChanged)
    PUBLISHED(ProviderQuotas, providerQuotas, setProviderQuotas)
    PUBLISHED(bool, providerQuotasRefreshing, setProviderQuotasRefreshing)
    PUBLISHED_OPTIONAL(QDateTime, providerQuotasLastRefresh, setProviderQuotasLastRefresh)
    PUBLISHED(int, quotaMonitorRevision, setQuotaMonitorRevision) ///< grows when a meter is hidden or shown
    PUBLISHED(bool, quotaHiddenExpanded, setQuotaHiddenExpanded)

public:
    explicit QuotaState(AppState &app);

    /// With `Force::Yes` the user is told how it went.
    void refreshProviderQuotasIfStale(Force force);
    Q_INVOKABLE void retryProviderQuotas() { refreshProviderQuotasIfStale(Force::Yes); }
    Q_INVOKABLE void hideQuotaMonitor(QuotaProviders::QuotaProvider provider);
    Q_INVOKABLE void showQuotaMonitor(QuotaProviders::QuotaProvider provider);
    Q_INVOKABLE void toggleHiddenExpanded();

    /// Starts the sign-in, then looks for some five minutes whether the meter works.
    Q_INVOKABLE void beginQuotaLogin(QuotaProviders::QuotaProvider provider);
    Q_INVOKABLE void copyQuotaLoginCommand(QuotaProviders::QuotaProvider provider);
    /// For a provider that refuses the sign-in that exists.
    Q_INVOKABLE void openAccount(QuotaProviders::QuotaProvider provider);

    bool pinQuotaWindows() const { return m_pinQuotaWindows; }
    void setPinQuotaWindows(bool pinned);
    Q_SIGNAL void pinQuotaWindowsChanged();

    bool usageWindowsHovered() const { return m_usageWindowsHovered; }
    void setUsageWindowsHovered(bool hovered);
    Q_SIGNAL void usageWindowsHoveredChanged();

private:
    void storeQuota(const ProviderQuota &quota);
    void finishRun(long token, const QList<ProviderQuota> &fetched, Force force);
    void abandonRunIfExpired(long token);
    void watchQuotaAfterLogin(QuotaProvider provider, int attemptsLeft);

    AppState &m_app;
    bool m_pinQuotaWindows;
    bool m_usageWindowsHovered = false;
    QuotaRefreshGate m_quotaGate;
    ProviderQuotas m_lastFetched; ///< also failures, which don't replace an earlier reading on screen
    StopScope m_fetchRun;
    StatusHold m_status; ///< shown during a refresh that the user asked for
    DelayedWork m_watchdog;
    std::optional<QuotaProvider> m_awaitedProvider; ///< the provider that the user is signing in to
    DelayedWork m_postLoginWatchTask;
    DelayedWork m_retryAfterReauth;
};
