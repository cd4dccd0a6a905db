#pragma once

#include "Quota/ProviderQuota.h"

/// Which windows of a quota the usage strip shows, in what order and under what names.
namespace UsageQuotaWindowPolicy {

/// In the order of display.
QList<QuotaWindow> windows(const ProviderQuota &quota);
/// The one of which the most is used.
std::optional<QuotaWindow> tightestWindow(const ProviderQuota &quota);

QString label(const QuotaWindow &window);
QString compactLabel(const QuotaWindow &window);

inline bool showsDetail(bool pinned, bool hovered)
{
    return pinned || hovered;
}

/// "Session 43% used"
QString windowAccessibilityPhrase(const QuotaWindow &window);
QString revealedAccessibilityLabel(const QString &provider, const QuotaWindow &window);
QString accessibilitySummary(const ProviderQuota &quota);

} // namespace UsageQuotaWindowPolicy
