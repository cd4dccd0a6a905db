#include "Quota/UsageQuotaWindowPolicy.h"

#include "Platform/StableSort.h"
#include "Quota/QuotaDisplay.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// An empty label leaves the window's own.
struct Period
{
    QStringView word;
    int sortRank = 2;
    QStringView label, compactLabel;
};

constexpr Period periods[] = {
    {u"5h", 0, u"Session", u"5h"},    {u"session", 0, u"Session", u"Ses"}, {u"current session", 0, u"Session", u"Ses"},
    {u"day", 2, {}, u"Day"},          {u"daily", 2, {}, u"Day"},           {u"week", 1, u"Weekly", u"Wk"},
    {u"weekly", 1, u"Weekly", u"Wk"}, {u"cycle", 2, {}, u"Cyc"},           {u"month", 2, {}, u"Mo"},
    {u"monthly", 2, {}, u"Mo"},       {u"grokbuild", 2, {}, u"Build"},
};

Period periodOf(const QuotaWindow &window)
{
    const QString word = window.label.toLower();
    const auto *found = std::ranges::find(periods, QStringView(word), &Period::word);
    return found != std::end(periods) ? *found : Period();
}

} // namespace

QList<QuotaWindow> UsageQuotaWindowPolicy::windows(const ProviderQuota &quota)
{
    QList<QuotaWindow> sorted = quota.windows;
    stableSort(sorted, [](const QuotaWindow &window) { return periodOf(window).sortRank; });
    return sorted;
}

std::optional<QuotaWindow> UsageQuotaWindowPolicy::tightestWindow(const ProviderQuota &quota)
{
    if (quota.windows.isEmpty())
        return {};
    return std::ranges::max(windows(quota), {}, &QuotaWindow::usedPercent);
}

QString UsageQuotaWindowPolicy::label(const QuotaWindow &window)
{
    const QStringView known = periodOf(window).label;
    return known.isEmpty() ? window.label : known.toString();
}

QString UsageQuotaWindowPolicy::compactLabel(const QuotaWindow &window)
{
    const QStringView known = periodOf(window).compactLabel;
    return known.isEmpty() ? window.label : known.toString();
}

QString UsageQuotaWindowPolicy::windowAccessibilityPhrase(const QuotaWindow &window)
{
    return u"%1 %2 used"_s.arg(label(window), QuotaDisplay::formatUsedPercent(window.usedPercent));
}

QString UsageQuotaWindowPolicy::revealedAccessibilityLabel(const QString &provider, const QuotaWindow &window)
{
    return provider + ", "_L1 + windowAccessibilityPhrase(window);
}

QString UsageQuotaWindowPolicy::accessibilitySummary(const ProviderQuota &quota)
{
    QStringList phrases{displayName(quota.provider)};
    for (const QuotaWindow &window : windows(quota))
        phrases << windowAccessibilityPhrase(window);
    return phrases.join(", "_L1);
}
