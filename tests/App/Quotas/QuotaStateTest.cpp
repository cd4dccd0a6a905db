#include "App/Quotas/QuotaState.h"

#include "App/AppState.h"
#include "Quota/QuotaFetchers.h"

#include "App/Activity/ActivityState.h"
#include "FakeAlerts.h"
#include "FakePasteboard.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum QuotaProvider;

namespace {

struct Quotas : testing::Test
{
    Quotas()
    {
        for (const QuotaProvider provider : {Grok, Codex})
            platform.shared<QuotaFetchers>().byProvider[provider] = [this, provider](const std::stop_token &) { return fetch(provider); };
    }
    void TearDown() override { time.advance(1h); }

    /// A fetcher that ignores a stop, as one that hangs would.
    QCoro::Task<ProviderQuota> fetch(QuotaProvider provider)
    {
        ++fetches;
        co_await time.sleep(provider == Grok ? fetchTime + grokDelay : fetchTime);
        if (errors.contains(provider))
            co_return ProviderQuota{.provider = provider, .error = errors[provider], .updatedAt = time.now()};
        co_return ProviderQuota{.provider = provider, .windows = {{u"5h"_s, 10, resetsAt}}, .updatedAt = time.now()};
    }
    QString refresh(Force force)
    {
        quotas.refreshProviderQuotasIfStale(force);
        time.advance(fetchTime);
        return app.activity()->statusMessage();
    }

    TestPlatform platform;
    ManualClock &time = platform.time();
    AppState app;
    QuotaState &quotas = *app.quotas();
    QMap<QuotaProvider, QString> errors;
    std::optional<QDateTime> resetsAt;
    Clock::Duration fetchTime = 1s;
    Clock::Duration grokDelay = 0s;
    int fetches = 0;
};

} // namespace

TEST_F(Quotas, areFetchedWhenStaleAndOutlastAPassingFailure)
{
    EXPECT_EQ(refresh(Force::Yes), u"Usage updated · 2 providers"_s);
    time.advance(300s);
    refresh(Force::No);
    EXPECT_EQ(fetches, 2);
    refresh(Force::No);
    EXPECT_EQ(fetches, 4);

    errors[Grok] = u"Grok: timed out"_s;
    EXPECT_EQ(refresh(Force::Yes), u"Usage updated · 1 ok · 1 error"_s);
    errors[Codex] = u"Codex: CLI missing — Install it and login"_s;
    EXPECT_EQ(refresh(Force::Yes), u"Usage refresh failed · retry or check the provider"_s);
    EXPECT_TRUE(quotas.providerQuotas()[Grok].isUsable());
    EXPECT_EQ(quotas.providerQuotas()[Codex].error, errors[Codex]);

    fetches = 0;
    refresh(Force::No);
    EXPECT_EQ(fetches, 1) << "a fresh reading is left alone";
    time.advance(300s);
    refresh(Force::No);
    fetches = 0;
    time.advance(90s);
    refresh(Force::No);
    EXPECT_EQ(fetches, 1) << "nor is a failing tool asked at every beat, however old the reading that it leaves";
    errors[Grok] = u"Grok: web session rejected — run `grok login`"_s;
    refresh(Force::Yes);
    EXPECT_FALSE(quotas.providerQuotas()[Grok].isUsable()) << "nobody can tell any more how much is used";
}

TEST_F(Quotas, aReadingIsOverOnceItsWindowHasReset)
{
    resetsAt = time.now().addSecs(60);
    refresh(Force::No);
    refresh(Force::No);
    EXPECT_EQ(fetches, 2);
    time.advance(60s);
    errors[Grok] = u"Grok: timed out"_s;
    refresh(Force::No);
    EXPECT_EQ(fetches, 4);
    EXPECT_FALSE(quotas.providerQuotas()[Grok].isUsable());
    refresh(Force::No);
    EXPECT_EQ(fetches, 4) << "a service may go on telling the old time";
}

TEST_F(Quotas, toldOfNoFailureWhereNobodyHasSignedIn)
{
    app.activity()->setStatusMessage(u"Hold Right Super to talk"_s);
    errors = {{Grok, u"Grok: not logged in — run `grok login`"_s},
              {Codex, u"Cursor: no session — open Cursor or https://cursor.com/dashboard to sign in"_s}};
    EXPECT_EQ(refresh(Force::Yes), u"Hold Right Super to talk"_s);
}

TEST_F(Quotas, forcedRequestsDuringARunMakeOneMore)
{
    for (const Force force : {Force::No, Force::Yes, Force::No, Force::Yes})
        quotas.refreshProviderQuotasIfStale(force);
    EXPECT_EQ(fetches, 2);
    time.advance(1min);
    EXPECT_EQ(fetches, 4);
    EXPECT_FALSE(quotas.providerQuotasRefreshing());
}

TEST_F(Quotas, aSlowToolHoldsUpNoOtherMeter)
{
    grokDelay = 30s;
    refresh(Force::Yes);
    EXPECT_EQ(quotas.providerQuotas().keys(), QList{Codex});
    EXPECT_TRUE(quotas.providerQuotasRefreshing());
    time.advance(30s);
    EXPECT_EQ(quotas.providerQuotas().size(), 2);
    EXPECT_EQ(app.activity()->statusMessage(), u"Usage updated · 2 providers"_s);
}

TEST_F(Quotas, aStuckRunIsGivenUp)
{
    fetchTime = 130s;
    quotas.refreshProviderQuotasIfStale(Force::No);
    time.advance(120s);
    EXPECT_TRUE(quotas.providerQuotasRefreshing());
    time.advance(1s);
    EXPECT_FALSE(quotas.providerQuotasRefreshing());
    time.advance(1min);
    EXPECT_TRUE(quotas.providerQuotas().isEmpty());
}

TEST_F(Quotas, aHiddenMeterStaysAwayUntilItIsShown)
{
    quotas.refreshProviderQuotasIfStale(Force::No);
    quotas.hideQuotaMonitor(Grok);
    time.advance(1s);
    EXPECT_EQ(quotas.providerQuotas().keys(), QList{Codex});
    quotas.hideQuotaMonitor(Codex);
    EXPECT_EQ(refresh(Force::Yes), u"Hid Codex usage"_s);

    quotas.showQuotaMonitor(Grok);
    time.advance(1s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Usage updated · 1 provider"_s);
    EXPECT_EQ(quotas.providerQuotas().keys(), QList{Grok});
}

TEST_F(Quotas, areWatchedForAWhileAfterASignIn)
{
    auto &alerts = platform.use<FakeAlerts>(platform.alerts);
    platform.use<FakePasteboard>(platform.pasteboard);
    const auto begin = [&](int answer) {
        alerts.answer = answer;
        app.activity()->setStatusMessage({});
        quotas.beginQuotaLogin(Codex);
        ASSERT_TRUE(waitUntil([&] { return !app.activity()->statusMessage().isEmpty(); }));
    };
    errors[Codex] = u"not logged in"_s;
    begin(1);
    time.advance(310s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Codex connect cancelled."_s);

    begin(0);
    time.advance(310s);
    EXPECT_EQ(fetches, 21);
    EXPECT_EQ(app.activity()->statusMessage(), u"Codex still not connected — finish sign-in, then Retry usage"_s);

    errors.clear();
    begin(0);
    time.advance(25s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Codex usage connected"_s);
}

TEST_F(Quotas, theWayToSignInCanBeCopied)
{
    const auto &pasteboard = platform.use<FakePasteboard>(platform.pasteboard);
    const std::pair<QuotaProvider, QString> cases[] = {
        {Cursor, u"https://cursor.com/dashboard"_s}, {Codex, u"codex login"_s}, {Grok, u"grok login"_s}, {Claude, u"claude auth login"_s}};
    for (const auto &[provider, hint] : cases) {
        quotas.copyQuotaLoginCommand(provider);
        EXPECT_EQ(pasteboard.text, hint);
    }
    EXPECT_EQ(app.activity()->statusMessage(), u"Copied `claude auth login` — paste it in Terminal, finish sign-in, then Retry usage."_s);
    EXPECT_EQ(app.activity()->activityLines().value(0).title, u"Usage copy-login Claude"_s);
}
