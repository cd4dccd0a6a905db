/*
 * Holds the quotas by provider and the flags of their display, as properties that report their
 * changes. Pinning and hovering have setters declared by hand and plain fields behind them, while
 * the other values leave both to the macros.
 */
#pragma once

#include "Platform/Published.h"
#include "Quota/ProviderQuota.h"

#include <QMap>

// Named only, since a reference is all that is kept here.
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

    bool pinQuotaWindows() const { return m_pinQuotaWindows; }
    void setPinQuotaWindows(bool pinned);
    Q_SIGNAL void pinQuotaWindowsChanged();

    bool usageWindowsHovered() const { return m_usageWindowsHovered; }
    void setUsageWindowsHovered(bool hovered);
    Q_SIGNAL void usageWindowsHoveredChanged();

private:
    AppState &m_app;
    // Has no initial value here, unlike the hover flag, so the constructor must set it before
    // anything reads it.
    bool m_pinQuotaWindows;
    bool m_usageWindowsHovered = false;
};
