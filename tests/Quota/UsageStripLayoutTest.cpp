#include "Quota/UsageStripLayout.h"

#include "Quota/QuotaBillingDetail.h"
#include "Quota/UsageQuotaWindowPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using enum QuotaProvider;

static ProviderQuota quota(const QString &labels, QuotaProvider provider = Codex)
{
    ProviderQuota record{.provider = provider};
    for (const QString &label : labels.split(u' ', Qt::SkipEmptyParts))
        record.windows << QuotaWindow{.label = label, .usedPercent = 42.5};
    return record;
}

TEST(UsageQuotaWindowPolicy, ordersAndNamesTheWindows)
{
    const std::pair<QString, QString> cases[] = {
        {u"Monthly Week 5h"_s, u"5h Wk Mo"_s}, {u"Month Day Week"_s, u"Wk Mo Day"_s}, {u"Opus GrokBuild"_s, u"Opus Build"_s}};
    for (const auto &[listed, shown] : cases) {
        QStringList labels;
        for (const QuotaWindow &window : UsageQuotaWindowPolicy::windows(quota(listed)))
            labels << UsageQuotaWindowPolicy::compactLabel(window);
        EXPECT_EQ(labels.join(u' '), shown);
    }
    ProviderQuota used = quota(u"Month Week 5h"_s);
    EXPECT_EQ(UsageQuotaWindowPolicy::tightestWindow(used)->label, u"5h"_s);
    used.windows[1].usedPercent = 91;
    EXPECT_EQ(UsageQuotaWindowPolicy::tightestWindow(used)->label, u"Week"_s);
    EXPECT_FALSE(UsageQuotaWindowPolicy::tightestWindow({}));
    EXPECT_EQ(UsageQuotaWindowPolicy::accessibilitySummary(quota(u"Week 5h"_s)), u"Codex, Session 43% used, Weekly 43% used"_s);
}

TEST(QuotaBillingDetail, namesTheFactsThatAreThere)
{
    const QuotaBillingContext billing{.periodLabel = u"Monthly"_s,
                                      .resetsAt = QDateTime({2026, 3, 4}, {23, 5}, Qt::UTC),
                                      .prepaidCents = -150,
                                      .isUnified = true};
    const QLocale english(u"en_US"_s);
    const QTimeZone zone(2 * 3600);
    EXPECT_EQ(QuotaBillingDetail::line(billing, english, zone), u"Monthly · resets Mar 5, 2026, 1:05 AM · Unified · prepaid $-1.50"_s);
    EXPECT_EQ(QuotaBillingDetail::compactLine(billing, english, zone), u"Monthly · Mar 5, 1:05 AM · Unified · prepaid $-1.50"_s);
    EXPECT_EQ(QuotaBillingDetail::supplement(billing), u"Unified · prepaid $-1.50"_s);
    EXPECT_FALSE(QuotaBillingDetail::line(QuotaBillingContext{.periodLabel = u""_s}, english, zone));
}

TEST(UsageStripLayout, countsItsRows)
{
    ProviderQuota billed = quota(u"5h Week"_s);
    billed.billing = QuotaBillingContext{.isUnified = true};
    ProviderQuota failed = billed;
    failed.error = u"HTTP 500"_s;
    ProviderQuota absent = failed;
    absent.windows.clear();
    absent.lacksTool = true;
    ProviderQuota grok = billed;
    grok.provider = Grok;

    const struct { ProviderQuota quota; std::set<QuotaProvider> hidden; UsageStripLayout::Options options; double height; } cases[] = {
        {{}, {}, {}, 0},
        {{}, {}, {.isRefreshing = true}, 60},
        {quota(u"5h Week"_s), {}, {.isRefreshing = true}, 60},
        {quota(u"5h Week"_s), {}, {.showWindows = true}, 72},
        {billed, {}, {}, 72},
        {billed, {Codex}, {.showWindows = true}, 60},
        {{}, {Claude}, {.hiddenExpanded = true}, 74},
        {failed, {}, {.showWindows = true}, 72},
        {absent, {}, {}, 0},
        {grok, {}, {}, 60},
    };
    for (const auto &row : cases)
        EXPECT_EQ(UsageStripLayout::height({{row.quota.provider, row.quota}}, row.hidden, row.options), row.height) << &row - cases;

    QMap<QuotaProvider, ProviderQuota> nobodys;
    for (const QuotaProvider provider : QuotaProviders::allCases)
        nobodys[provider] = absent;
    EXPECT_EQ(UsageStripLayout::height(nobodys, {}, {.isRefreshing = true}), 0) << "or it would come and go for ever";
}
