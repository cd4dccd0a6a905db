#pragma once

#include "Quota/ProviderQuota.h"

#include <QLocale>
#include <QTimeZone>

/// How the billing facts of a quota read. Without any there is no line.
namespace QuotaBillingDetail {

QString dollars(qint64 cents);

std::optional<QString> line(const std::optional<QuotaBillingContext> &billing, const QLocale &locale,
                            const QTimeZone &timeZone);
std::optional<QString> compactLine(const std::optional<QuotaBillingContext> &billing, const QLocale &locale,
                                   const QTimeZone &timeZone);
/// Without the period and its end.
std::optional<QString> supplement(const std::optional<QuotaBillingContext> &billing);

} // namespace QuotaBillingDetail
