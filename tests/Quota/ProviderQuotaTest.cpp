#include "Quota/ProviderQuota.h"

#include "Quota/QuotaFetchError.h"
#include "Quota/QuotaMonitorPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(QuotaProvider, isKnownByItsExactWordOnly)
{
    for (const QuotaProvider provider : QuotaProviders::allCases)
        EXPECT_EQ(QuotaProviders::fromRawValue(rawValue(provider)), provider);
    EXPECT_EQ(QuotaProviders::fromRawValue(u"grok"), QuotaProvider::Grok);
    EXPECT_FALSE(QuotaProviders::fromRawValue(u"Codex"));
    EXPECT_FALSE(QuotaProviders::fromRawValue(u" codex"));
}

TEST(ProviderQuota, namesWindowsByTheirLength)
{
    const struct { qint64 seconds; QString label; } cases[] = {
        {0, u"5h"_s}, {19'999, u"5h"_s}, {20'000, u"Day"_s}, {99'999, u"Day"_s},
        {100'000, u"Week"_s}, {1'999'999, u"Week"_s}, {2'000'000, u"Month"_s}, {-1, u"Month"_s},
    };
    for (const auto &[seconds, label] : cases)
        EXPECT_EQ(quotaWindowLabel(seconds), label) << seconds;
}

TEST(ProviderQuota, aFailureIsShownButNotUsed)
{
    ProviderQuota quota;
    EXPECT_FALSE(quota.isUsable() || quota.showsInUsageStrip());
    quota.windows = {{.label = u"5h"_s}};
    EXPECT_TRUE(quota.isUsable() && quota.showsInUsageStrip());
    quota.error = QString();
    EXPECT_TRUE(!quota.isUsable() && quota.showsInUsageStrip());
}

TEST(ProviderQuota, aToolThatIsNotThereNeedsNoMeterAndFailsNobody)
{
    const ProviderQuota absent{.error = u"Codex: not logged in — run `codex login`"_s, .lacksTool = true};
    EXPECT_FALSE(absent.showsInUsageStrip());
    const ProviderQuota reading{.windows = {{.label = u"5h"_s}}};
    EXPECT_EQ(QuotaMonitorPolicy::outcomeLine({absent, reading}), u"Usage updated · 1 provider"_s);
    EXPECT_FALSE(QuotaMonitorPolicy::outcomeLine({absent}));
}

TEST(QuotaFetchError, describesItself)
{
    const struct { QuotaFetchError error; QString text; } cases[] = {
        {{QuotaFetchError::Http, {}, 429}, u"HTTP 429"_s},
        {{QuotaFetchError::Http, QString(300, u'x'), 500}, u"HTTP 500: "_s + QString(120, u'x')},
        {{QuotaFetchError::Timeout, u"usage"_s}, u"Timed out: usage"_s},
        {{QuotaFetchError::NotLoggedIn, QString(300, u'x')}, QString(300, u'x')},
    };
    for (const auto &[error, text] : cases)
        EXPECT_EQ(error.errorDescription(), text);
}
