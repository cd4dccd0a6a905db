#pragma once

#include "Platform/Field.h"
#include "Quota/ProviderQuota.h"

#include <QLocale>
#include <QTimeZone>

/// One window of a meter, as its row reads.
struct QuotaRow
{
    Q_GADGET
    FIELD(QString, percent)
    FIELD(double, fraction)
    FIELD(bool, isWeekly)
    FIELD(QString, compactLabel)
    FIELD(QString, help)
    FIELD(QString, accessibilityLabel)

    bool operator==(const QuotaRow &) const = default;
};

/// A provider's place in the usage strip: what went wrong and what can be done about it, or its rows.
struct QuotaLine
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QuotaProviders::QuotaProvider, provider)
    FIELD(QString, name)
    FIELD(QString, help)

    FIELD(bool, isError)
    FIELD(QString, shortError)
    FIELD(bool, isSignedOut) ///< "Login" and the copy button take the place of "Retry"
    FIELD(QString, actionHelp)
    FIELD(QString, copyHint)
    FIELD(QString, hideHelp)
    FIELD(QString, accountLabel) ///< empty unless signing in again may help
    FIELD(QString, accountHelp)

    FIELD(QList<QuotaRow>, rows)
    FIELD(QString, caption)
    FIELD(QString, captionHelp)

    bool operator==(const QuotaLine &) const = default;

    struct Viewing
    {
        bool showWindows = false;
        QDateTime now;
        QLocale locale;
        QTimeZone timeZone = QTimeZone::systemTimeZone();
    };
    static QuotaLine of(const ProviderQuota &quota, const Viewing &viewing);
};
