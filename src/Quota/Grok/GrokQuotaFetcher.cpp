#include "Quota/Grok/GrokQuotaFetcher.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Quota/Grok/GrokRPCClient.h"
#include "Quota/Grok/GrokWebBilling.h"
#include "Quota/QuotaHTTP.h"
#include "Settings/QuotaSettings.h"

using namespace GrokQuotaFetcher;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// The credentials as they are now: the tool may have renewed them.
static QCoro::Task<Credentials> reloaded(QProcessEnvironment env, Credentials former)
{
    const auto fresh = co_await Background::ResultOf([env] { return loadCredentials(env); });
    co_return fresh ? *fresh : former;
}

static QCoro::Task<std::optional<ProviderQuota>> quotaFromCLI(QProcessEnvironment env, Credentials credentials,
                                                              std::stop_token stop)
{
    const QString tool = co_await Background::ResultOf([env] { return GrokRPCClient::findTool(env); });
    if (tool.isEmpty() || stop.stop_requested())
        co_return std::nullopt;
    GrokRPCClient client(tool, env);
    if (!co_await client.initialize(stop))
        co_return std::nullopt;
    credentials = co_await reloaded(env, credentials);
    if (stop.stop_requested())
        co_return std::nullopt;
    const auto document = co_await client.fetchBillingResult(stop);
    if (!document)
        co_return std::nullopt;
    const auto credits = parseCredits(*document, credentials);
    co_return credits && credits->quota.isUsable() ? std::optional(credits->quota) : std::nullopt;
}

/// None on any failure, since another source always follows.
static QCoro::Task<std::optional<ParsedCredits>> creditsFromProxy(QString path, Credentials credentials,
                                                                  std::stop_token stop)
{
    if (stop.stop_requested())
        co_return std::nullopt;
    Http::Request request{.url = QUrl(BrillhavenSettings::grokProxyOrigin() + path),
                          .headers = {{"Authorization", "Bearer " + credentials.accessToken.toUtf8()},
                                      {"X-XAI-Token-Auth", "xai-grok-cli"},
                                      {"Accept", "application/json"}},
                          .limit = 15s};
    if (const QString user = credentials.userID.value_or(QString()); !user.isEmpty())
        request.headers["x-userid"] = user.toUtf8();
    const auto answer = co_await QuotaHTTP::send(request, stop);
    const auto body = QuotaHTTP::body(answer, u"Grok: billing session rejected — run `grok login`"_s);
    if (!body)
        co_return std::nullopt;
    const auto credits = parseCredits(Json::parse(*body), credentials);
    co_return credits ? std::optional(*credits) : std::nullopt;
}

static QCoro::Task<QuotaReading::Outcome> fetchCreditsThenWeb(Credentials credentials, std::stop_token stop)
{
    const auto credits = co_await creditsFromProxy(u"/v1/billing?format=credits"_s, credentials, stop);
    if (credits && credits->quota.isUsable())
        co_return credits->quota;

    // Without windows it still tells the period and the billing facts.
    const ParsedCredits context = credits.value_or(ParsedCredits());
    if (auto legacy = co_await creditsFromProxy(u"/v1/billing"_s, credentials, stop);
        legacy && legacy->quota.isUsable()) {
        if (!legacy->quota.billing)
            legacy->quota.billing = context.quota.billing;
        co_return legacy->quota;
    }

    if (stop.stop_requested())
        co_return QuotaReading::stopped;
    const auto web = co_await GrokWebBilling::fetch(credentials.accessToken, stop);
    if (!web)
        co_return credits ? QuotaReading::Outcome(credits->quota) : web.error();
    const QuotaWindow window{.label = context.periodLabel.value_or(u"Month"_s),
                             .usedPercent = web->usedPercent,
                             .resetsAt = context.resetsAt ? context.resetsAt : web->resetsAt};
    co_return ProviderQuota{
        .identity = identityLine(credentials), .windows = {window}, .billing = context.quota.billing};
}

static QCoro::Task<QuotaReading::Outcome> askInTurn(QProcessEnvironment env, std::stop_token stop)
{
    const auto first = co_await Background::ResultOf([env] { return loadCredentials(env); });
    if (!first || stop.stop_requested())
        co_return first ? QuotaReading::stopped : first.error();
    if (const auto quota = co_await quotaFromCLI(env, *first, stop))
        co_return *quota;
    if (stop.stop_requested())
        co_return QuotaReading::stopped;

    const Credentials fresh = co_await reloaded(env, *first);
    const auto outcome = co_await fetchCreditsThenWeb(fresh, stop);
    if (!outcome || !fresh.isTeamPrincipal || outcome->showsInUsageStrip())
        co_return outcome;
    ProviderQuota ofTeam = *outcome;
    ofTeam.error = GrokWebBilling::teamUsageNotExposed.toString();
    co_return ofTeam;
}

QCoro::Task<ProviderQuota> GrokQuotaFetcher::fetch(QProcessEnvironment env, std::stop_token stop)
{
    return QuotaReading::record(QuotaProvider::Grok, askInTurn(std::move(env), stop), stop);
}
