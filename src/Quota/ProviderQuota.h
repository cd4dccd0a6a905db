#pragma once

#include "Platform/Field.h"
#include "Settings/QuotaProvider.h"

#include <QDateTime>

/// A span of time with an allowance of its own: five hours, a week, a billing cycle.
struct QuotaWindow
{
    Q_GADGET
    FIELD(QString, label)
    FIELD(double, usedPercent)
    OPTIONAL_FIELD(QDateTime, resetsAt)
    OPTIONAL_FIELD(QString, detail)

    bool operator==(const QuotaWindow &) const = default;
};

/// "5h", "Day", "Week" or "Month".
QString quotaWindowLabel(qint64 seconds);

struct QuotaBillingContext
{
    Q_GADGET
    OPTIONAL_FIELD(QString, periodLabel)
    OPTIONAL_FIELD(QDateTime, periodStart)
    OPTIONAL_FIELD(QDateTime, resetsAt)
    OPTIONAL_FIELD(qint64, prepaidCents)
    FIELD(bool, isUnified)
    OPTIONAL_FIELD(QString, topUpMethod)

    bool operator==(const QuotaBillingContext &) const = default;
};

/// The latest usage of one provider, or why there is none.
struct ProviderQuota
{
    Q_GADGET
    Q_PROPERTY(bool isUsable READ isUsable CONSTANT)
    Q_PROPERTY(bool showsInUsageStrip READ showsInUsageStrip CONSTANT)
    FIELD(QuotaProviders::QuotaProvider, provider)
    OPTIONAL_FIELD(QString, identity)
    FIELD(QList<QuotaWindow>, windows)
    OPTIONAL_FIELD(QString, error)
    FIELD(bool, lacksTool) ///< which the provider's usage is read from
    OPTIONAL_FIELD(QString, usageNote)
    OPTIONAL_FIELD(QuotaBillingContext, billing)
    FIELD(QDateTime, updatedAt)

    bool operator==(const ProviderQuota &) const = default;

    bool isUsable() const { return !error && !windows.isEmpty(); }
    /// Nobody needs a meter of a tool that he doesn't have.
    bool showsInUsageStrip() const { return !windows.isEmpty() || (error && !lacksTool); }
};
