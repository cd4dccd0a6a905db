/*
 * Builds the billing text of a quota from whichever facts are present, joined by middle dots. The
 * long and the compact line share `parts` and differ in their date format alone, while the
 * supplement leaves the period out. All three go through `joined`, which turns an empty list into
 * no line.
 */
#include "Quota/QuotaBillingDetail.h"

using namespace Qt::StringLiterals;

static QStringList supplementParts(const QuotaBillingContext &billing)
{
    QStringList parts;
    if (billing.isUnified)
        parts << u"Unified"_s;
    if (billing.prepaidCents)
        parts << "prepaid "_L1 + QuotaBillingDetail::dollars(*billing.prepaidCents);
    return parts;
}

static QStringList parts(const QuotaBillingContext &billing, QStringView resetFormat, const QLocale &locale,
                         const QTimeZone &timeZone)
{
    QStringList period;
    if (billing.periodLabel && !billing.periodLabel->isEmpty())
        period << *billing.periodLabel;
    // Converted first, because the format prints the clock time of whatever zone the date carries.
    if (billing.resetsAt)
        period << locale.toString(billing.resetsAt->toTimeZone(timeZone), resetFormat);
    return period + supplementParts(billing);
}

static std::optional<QString> joined(const QStringList &parts)
{
    return parts.isEmpty() ? std::nullopt : std::optional(parts.join(u" · "));
}

QString QuotaBillingDetail::dollars(qint64 cents)
{
    // 1234 cents read "$12.34".
    return u'$' + QString::number(double(cents) / 100, 'f', 2);
}

std::optional<QString> QuotaBillingDetail::line(const std::optional<QuotaBillingContext> &billing,
                                                const QLocale &locale, const QTimeZone &timeZone)
{
    // "resets" is quoted within the format, or its letters would be taken for date fields such as
    // the seconds.
    return billing ? joined(parts(*billing, u"'resets 'MMM d, yyyy, h:mm AP", locale, timeZone)) : std::nullopt;
}

std::optional<QString> QuotaBillingDetail::compactLine(const std::optional<QuotaBillingContext> &billing,
                                                       const QLocale &locale, const QTimeZone &timeZone)
{
    return billing ? joined(parts(*billing, u"MMM d, h:mm AP", locale, timeZone)) : std::nullopt;
}

std::optional<QString> QuotaBillingDetail::supplement(const std::optional<QuotaBillingContext> &billing)
{
    return billing ? joined(supplementParts(*billing)) : std::nullopt;
}
