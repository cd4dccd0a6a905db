#pragma once

#include "Settings/QuotaProvider.h"

#include <QDateTime>

#include <optional>

/// A span of time with an allowance of its own: five hours, a week, a billing cycle.
struct QuotaWindow
{
    QString label;
    double usedPercent = 0;
    std::optional<QDateTime> resetsAt;
    std::optional<QString> detail;

    bool operator==(const QuotaWindow &) const = default;
};

/// "5h", "Day", "Week" or "Month".
QString quotaWindowLabel(qint64 seconds);

struct QuotaBillingContext
{
    std::optional<QString> periodLabel;
    std::optional<QDateTime> periodStart;
    std::optional<QDateTime> resetsAt;
    std::optional<qint64> prepaidCents;
    bool isUnified = false;
    std::optional<QString> topUpMethod;

    bool operator==(const QuotaBillingContext &) const = default;
};

/// The latest usage of one provider, or why there is none.
struct ProviderQuota
{
    QuotaProvider provider = QuotaProvider::Codex;
    std::optional<QString> identity;
    QList<QuotaWindow> windows;
    std::optional<QString> error;
    bool lacksTool = false; ///< which the provider's usage is read from
    std::optional<QString> usageNote;
    std::optional<QuotaBillingContext> billing;
    QDateTime updatedAt;

    bool operator==(const ProviderQuota &) const = default;

    bool isUsable() const { return !error && !windows.isEmpty(); }
    /// Nobody needs a meter of a tool that he doesn't have.
    bool showsInUsageStrip() const { return !windows.isEmpty() || (error && !lacksTool); }
};
