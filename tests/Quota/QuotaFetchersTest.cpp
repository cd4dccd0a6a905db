#include "Quota/QuotaFetchers.h"

#include "Platform/Storage/Files.h"
#include "Quota/Codex/CodexQuotaFetcher.h"
#include "Quota/Cursor/CursorQuotaFetcher.h"
#include "Settings/QuotaSettings.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestServer.h"
#include "TestVariable.h"

#include <QProcess>
#include <QThreadPool>

#include <csignal>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum QuotaProvider;

namespace {

/// The error, or all that the meter would show.
QString summary(const ProviderQuota &quota)
{
    QStringList facts{quota.identity.value_or(u"nobody"_s)};
    for (const QuotaWindow &window : quota.windows) {
        facts << window.label + u' ' + QString::number(window.usedPercent)
                + (window.resetsAt ? window.resetsAt->toUTC().toString(u" MM-dd") : QString())
                + (window.detail ? u' ' + *window.detail : QString());
    }
    return quota.error.value_or(facts.join(u"; "));
}

QString summary(const QuotaReading::Outcome &outcome)
{
    return outcome ? summary(*outcome) : outcome.error().errorDescription();
}

QByteArray token(const QByteArray &claims)
{
    return "head." + claims.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals) + ".mark";
}

struct Meters : testing::Test
{
    Meters() { platform.shared<QuotaFetchers>().install({}); }

    QString home(const char *path) const { return platform.folders.home + u'/' + QLatin1String(path); }
    void put(const char *path, const QByteArray &content) const { EXPECT_TRUE(Files::replace(home(path), content)); }
    QByteArray contentOf(const char *path) const { return Files::read(home(path)).value_or(QByteArray()); }
    void putTool(const char *path, const QByteArray &script) const
    {
        put(path, "#!/bin/bash\necho $$ > " + home("pid").toUtf8() + '\n' + script);
        QFile::setPermissions(home(path), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    bool toolIsGone() const
    {
        return waitUntil([this] { return ::kill(contentOf("pid").trimmed().toInt(), 0) != 0; });
    }

    static QString originOf(const TestServer &server) { return server.url().toString().chopped(1); }
    QCoro::Task<ProviderQuota> start(QuotaProvider provider) { return platform.shared<QuotaFetchers>().byProvider.at(provider)({}); }
    QString read(QuotaProvider provider) { return summary(wait(start(provider))); }
    /// Lets time run on once the tool has written this file.
    QString readAfter(const char *mark, Clock::Duration time, QuotaProvider provider)
    {
        auto reading = start(provider);
        EXPECT_TRUE(waitUntil([&] { return QFile::exists(home(mark)); }));
        EXPECT_TRUE(waitUntil([&] {
            platform.time().advance(time);
            return reading.isReady();
        }));
        return summary(wait(std::move(reading)));
    }

    void storeCursorToken(const QByteArray &value) const
    {
        const QString path = CursorQuotaFetcher::stateDBURL({});
        QDir().mkpath(QFileInfo(path).path());
        const QString sql = u"CREATE TABLE IF NOT EXISTS ItemTable (key TEXT UNIQUE ON CONFLICT REPLACE, value BLOB);"
                            "INSERT INTO ItemTable VALUES ('cursorAuth/accessToken', '%1'),"
                            "('cursorAuth/cachedEmail', 'wren@example.org'), ('cursorAuth/stripeMembershipType', 'free')"_s;
        EXPECT_EQ(QProcess::execute(u"sqlite3"_s, {path, sql.arg(QString::fromUtf8(value))}), 0);
    }
    void signInToGrok(const QByteArray &more = {}) const
    {
        put(".grok/auth.json", R"({"https://auth.x.ai::a": {"key": "grok-token", "auth_mode": "oidc")" + more + "}}");
    }

    TestPlatform platform;
    TestVariable searchPath{"PATH", home("bin").toUtf8() + ":/usr/bin:/bin"};
};

constexpr auto signedInToClaude = R"([ "$1" = auth ] && { printf '\e[1m{"loggedIn": true, "authMethod": "claude.ai",
    "email": null, "subscriptionType": "max"}\e[0m'; exit; }
)";

} // namespace

TEST(CodexQuota, showsOnlyWhatItUnderstands)
{
    const auto undecodable = u"Codex: usage response not decodable"_s;
    const struct { QByteArray answer; QString shown; } cases[] = {
        {R"({"plan_type": "plus", "email": "w@e.org", "credits": {"has_credits": false, "balance": null}, "rate_limit": {
            "primary_window": {"used_percent": 12, "limit_window_seconds": 18000, "reset_at": 1798309000}, "secondary_window": null}})",
         u"w@e.org · plus; 5h 12 12-26"_s},
        {R"({"plan_type": "PRO", "credits": {"has_credits": true, "balance": "7.5"}, "rate_limit": {"secondary_window": {"used_percent": 104}}})",
         u"Pro; Week 104 credits 7.5"_s},
        {R"({"credits": {"has_credits": true, "balance": "0"}, "rate_limit": {"primary_window": {"used_percent": 0}}})", u"nobody; 5h 0"_s},
        {R"({"plan_type": "free", "credits": {"has_credits": true, "balance": "3"}})", u"Free"_s},
        {R"({"rate_limit": {"primary_window": {"reset_at": 1}}})", undecodable},
        {R"({"plan_type": 3, "credits": {"has_credits": true, "balance": 3}, "rate_limit": {"secondary_window": 1,
            "primary_window": {"used_percent": 12, "limit_window_seconds": "x", "reset_at": "soon"}}})", u"nobody; 5h 12"_s},
        {R"({"plan_type": "plus", "rate_limit": []})", undecodable},
        {R"({"usage": {"percent": 3}})", undecodable},
        {"<html>", undecodable},
    };
    for (const auto &[answer, shown] : cases)
        EXPECT_EQ(summary(CodexQuotaFetcher::quota(answer)), shown) << answer.toStdString();
}

TEST(CursorQuota, showsOnlyWhatItUnderstands)
{
    const auto undecodable = u"Cursor: usage-summary not decodable"_s;
    const struct { QByteArray plan; QString shown; } cases[] = {
        {R"({"used": 2000, "limit": 2000, "totalPercentUsed": 27.25})", u"free; Cycle 27.25 01-09 $20.00 / $20.00"_s},
        {R"({"used": 1234, "limit": 2000})", u"free; Cycle 61.7 01-09 $12.34 / $20.00"_s},
        {R"({"used": 5, "limit": 0})", u"free; Cycle 0 01-09 $0.05 / $0.00"_s},
        {R"({"totalPercentUsed": 130})", u"free; Cycle 100 01-09"_s},
        {"null", u"free"_s},
        {R"({"used": 1.5, "limit": 2000, "totalPercentUsed": 27})", u"free; Cycle 27 01-09"_s},
        {R"({"used": 1.5})", undecodable},
    };
    for (const auto &[plan, shown] : cases) {
        const QByteArray answer = R"({"billingCycleEnd": "2027-01-09T10:00:00.000Z", "individualUsage": {"plan": )" + plan + "}}";
        EXPECT_EQ(summary(CursorQuotaFetcher::quota(answer, {}, u"free"_s)), shown) << plan.toStdString();
    }
    EXPECT_EQ(summary(CursorQuotaFetcher::quota("{}", {}, {})), undecodable);
}

TEST_F(Meters, askNobodyWhileSignedOut)
{
    const TestServer server("200 OK", "{}");
    for (const auto &origin : {BrillhavenSettings::codexUsageOrigin, BrillhavenSettings::cursorWebOrigin,
                               BrillhavenSettings::grokProxyOrigin, BrillhavenSettings::grokWebOrigin})
        origin.set(originOf(server));
    putTool(".grok/bin/grok", "");

    EXPECT_EQ(read(Codex), u"Codex: not logged in — run `codex login`"_s);
    EXPECT_EQ(read(Cursor), u"Cursor: no session — open Cursor or https://cursor.com/dashboard to sign in"_s);
    EXPECT_EQ(read(Grok), u"Grok: not logged in — run `grok login`"_s);
    EXPECT_TRUE(server.requests().isEmpty());
    EXPECT_FALSE(QFile::exists(home("pid")));
}

TEST_F(Meters, aToolWithoutASignInIsThereIfItWasStartedOrIsInstalled)
{
    const auto isThere = [this](const QString &tool, const char *file) {
        return QuotaReading::withoutSignIn(tool, home(file), {}).kind == QuotaFetchError::NotLoggedIn;
    };
    putTool("bin/installed-tool", "");
    EXPECT_FALSE(isThere(u"missing-tool"_s, ".missing/auth.json"));
    EXPECT_TRUE(isThere(u"installed-tool"_s, ".missing/auth.json"));
    put(".started/settings", "");
    EXPECT_TRUE(isThere(u"missing-tool"_s, ".started/auth.json"));
}

TEST_F(Meters, codexSendsItsSignInAndTellsARefusalFromAFault)
{
    const TestServer server({{.pieces = {R"({"rate_limit": {"primary_window": {"used_percent": 12}}})"}},
                             {.status = "403 Forbidden"},
                             {.status = "500 Oops", .pieces = {"down"}}});
    BrillhavenSettings::codexUsageOrigin.set(originOf(server));
    put(".codex/auth.json", R"({"tokens": {"access_token": "codex-token", "account_id": "a-1"}})");

    EXPECT_EQ(read(Codex), u"nobody; 5h 12"_s);
    EXPECT_EQ(read(Codex), u"Codex: session expired — run `codex login`"_s);
    EXPECT_EQ(read(Codex), u"HTTP 500: down"_s);
    const TestRequest &request = server.requests().first();
    EXPECT_EQ(request.path, "/backend-api/wham/usage");
    EXPECT_EQ(request.headers["authorization"], "Bearer codex-token");
    EXPECT_EQ(request.headers["chatgpt-account-id"], "a-1");
}

TEST_F(Meters, cursorUsesTheEditorsSessionWhileItIsGood)
{
    const TestServer server("200 OK", R"({"membershipType": "pro", "individualUsage": {"plan": {"totalPercentUsed": 4}}})");
    BrillhavenSettings::cursorWebOrigin.set(originOf(server));
    const auto expiringIn = [this](int seconds) {
        return token(R"({"sub": "auth0|user_1|", "exp": )" + QByteArray::number(platform.time().now().toSecsSinceEpoch() + seconds) + '}');
    };

    storeCursorToken("");
    EXPECT_EQ(read(Cursor), u"Cursor: no session — open Cursor or https://cursor.com/dashboard to sign in"_s);
    storeCursorToken(expiringIn(59));
    EXPECT_EQ(read(Cursor), u"Cursor: session expired — re-auth at https://cursor.com/dashboard or open Cursor"_s);
    storeCursorToken(token(R"({"sub": "|"})"));
    EXPECT_EQ(read(Cursor), u"Cursor: access token is missing a user id"_s);
    storeCursorToken(expiringIn(61));
    EXPECT_EQ(read(Cursor), u"wren@example.org · pro; Cycle 4"_s);
    ASSERT_EQ(server.requests().size(), 1);
    EXPECT_EQ(server.requests().first().headers["cookie"], "WorkosCursorSessionToken=user_1%3A%3A" + expiringIn(61));

    QProcess editor;
    editor.start(u"sqlite3"_s, {CursorQuotaFetcher::stateDBURL({})});
    editor.write("BEGIN EXCLUSIVE;\n.print locked\n");
    ASSERT_TRUE(editor.waitForReadyRead());
    EXPECT_EQ(read(Cursor), u"Cursor: sqlite3 read failed: state.vscdb could not be read: database is locked."_s);
    editor.closeWriteChannel();
    editor.waitForFinished();
}

TEST_F(Meters, grokAsksItsToolFirst)
{
    const TestServer server("500 Oops", "");
    BrillhavenSettings::grokProxyOrigin.set(originOf(server));
    signInToGrok();
    putTool(".grok/bin/grok", R"(head -c 300000 /dev/zero >&2
        read -r call; echo "$call" > ~/calls; printf 'hello\n\n{"method": "x"}\n{"id": 1, "error": null}\n'
        read -r call; echo "$call" >> ~/calls; printf '{"id": "2", "result": {}}\n{"id": 2, "result": {"config"'; sleep 0.05
        echo ': {"creditUsagePercent": 31.5, "currentPeriod": {"type": "WEEKLY", "end": "2026-12-28T00:00:00Z"}}}}'; sleep 600)");

    EXPECT_EQ(read(Grok), u"SuperGrok; Week 31.5 12-28"_s);
    EXPECT_TRUE(contentOf("calls").contains(R"("protocolVersion":"1")"));
    EXPECT_TRUE(contentOf("calls").contains(R"({"id":2,"jsonrpc":"2.0","method":"_x.ai/billing","params":{}})"));
    EXPECT_TRUE(server.requests().isEmpty());
    EXPECT_TRUE(toolIsGone());
}

TEST_F(Meters, grokGoesOnPastAToolThatHangsWithTheTokenThatItRenewed)
{
    const TestServer proxy({{.pieces = {R"({"currentPeriod": {"type": "week", "end": "2026-12-28T00:00:00Z"}, "prepaidBalance": {}})"}},
                            {.status = "401 No"}});
    const TestServer web("200 OK", QByteArray::fromHex("0d00002842"));
    BrillhavenSettings::grokProxyOrigin.set(originOf(proxy));
    BrillhavenSettings::grokWebOrigin.set(originOf(web));
    signInToGrok();
    putTool(".grok/bin/grok", "sed -i s/grok-token/renewed/ ~/.grok/auth.json; touch ~/started; trap '' TERM; sleep 600");

    auto reading = start(Grok);
    ASSERT_TRUE(waitUntil([this] { return QFile::exists(home("started")); }));
    platform.time().advance(6s);
    const ProviderQuota quota = wait(std::move(reading));

    EXPECT_EQ(summary(quota), u"SuperGrok; Week 42 12-28"_s);
    EXPECT_EQ(quota.billing.value_or(QuotaBillingContext()).prepaidCents, 0);
    ASSERT_EQ(proxy.requests().size(), 2);
    EXPECT_EQ(proxy.requests()[0].path + ' ' + proxy.requests()[1].path, "/v1/billing?format=credits /v1/billing");
    EXPECT_EQ(web.requests().at(0).headers["authorization"], "Bearer renewed");
    EXPECT_EQ(web.requests().at(0).body.toHex(), "00000000020800");
    EXPECT_TRUE(toolIsGone());
}

TEST_F(Meters, grokWithoutAFigureSaysWhy)
{
    const TestServer proxy({{.status = "401 No"}, {.status = "401 No"}, {.pieces = {R"({"config": {}})"}}});
    const TestServer web("503 Busy", "later");
    BrillhavenSettings::grokProxyOrigin.set(originOf(proxy));
    BrillhavenSettings::grokWebOrigin.set(originOf(web));
    signInToGrok();
    putTool(".grok/bin/grok", "exit 1");

    EXPECT_EQ(read(Grok), u"HTTP 503: later"_s);
    EXPECT_EQ(read(Grok), u"SuperGrok"_s);
    signInToGrok(R"(, "principal_type": "Team")");
    EXPECT_EQ(read(Grok), u"Grok: team usage not exposed by this billing surface"_s);
}

TEST_F(Meters, claudeSaysWhyItHasNoUsage)
{
    const struct { QByteArray script; QString shown; } cases[] = {
        {R"(echo '{"loggedIn": false, "authMethod": "none"}'; exit 1)", u"Claude: not logged in — run `claude auth login`"_s},
        {R"(echo '{"loggedIn": true, "authMethod": "api_key"}')", u"Claude: CLI account has no subscription usage windows"_s},
        {"echo unknown option", u"Claude: CLI usage unavailable — Retry; check `/usage` in Claude Code"_s},
        {"yes", u"Claude: CLI usage unavailable — Retry; check `/usage` in Claude Code"_s},
    };
    for (const auto &[script, shown] : cases) {
        putTool("bin/claude", script);
        EXPECT_EQ(read(Claude), shown) << script.toStdString();
        EXPECT_TRUE(toolIsGone());
    }
}

TEST_F(Meters, anAPIKeyDoesNotHideClaudesSubscription)
{
    QProcessEnvironment env;
    env.insert(u"ANTHROPIC_API_KEY"_s, u"sk-ant-1"_s);
    platform.shared<QuotaFetchers>().install(env);
    const auto keyFirst = R"([ "$ANTHROPIC_API_KEY" ] && { echo '{"loggedIn": true, "authMethod": "api_key"}'; exit; }
)"_ba;
    putTool("bin/claude", keyFirst + signedInToClaude + "printf 'Current session\n11%% used\nCurrent week\n45%% left\n'");
    EXPECT_EQ(read(Claude), u"max; 5h 11; Week 55"_s);
    putTool("bin/claude", R"(echo '{"loggedIn": false}')");
    EXPECT_EQ(read(Claude), u"Claude: CLI account has no subscription usage windows"_s);
}

TEST_F(Meters, claudeIsReadToTheEndOfWhatItPrintedBeforeItsExit)
{
    putTool("bin/claude", signedInToClaude + R"(printf '%20000s\nCurrent session\n11%% used\nCurrent week\n45%% left\n')"_ba);
    EXPECT_EQ(read(Claude), u"max; 5h 11; Week 55"_s);
}

TEST_F(Meters, claudeIsTrustedWithTheProbesFolderOnly)
{
    const QByteArray asksFor = R"sh(
        [ -t 0 ] && [ "$(stty size < /dev/tty)" = "80 200" ] || exit
        printf 'Permission Required: Trust this folder?\n> %s\n\e7Enter y/n:\e8' "$folder"; sleep 0.1; touch ../../asked
        read -r answer; echo "$answer" > ../../answer
        printf 'esc to close\e[2K\e7Current session\n11%% used\nResets 7pm (UTC)\n'; sleep 600)sh";

    putTool("bin/claude", signedInToClaude + "folder=$PWD/other"_ba + asksFor);
    EXPECT_EQ(readAfter("asked", 18s, Claude), u"Claude: CLI usage unavailable — Retry; check `/usage` in Claude Code"_s);
    EXPECT_TRUE(toolIsGone());
    EXPECT_FALSE(contentOf("answer").contains('y'));

    QFile::remove(home("answer"));
    putTool("bin/claude", signedInToClaude + "folder=$PWD"_ba + asksFor);
    EXPECT_EQ(readAfter("answer", 50ms, Claude), u"max; 5h 11 Resets 7pm (UTC)"_s);
    EXPECT_EQ(contentOf("answer"), "y\n");
    EXPECT_TRUE(toolIsGone());
}

TEST(QuotaFetchers, aStoppedFetchOutlivesThePlatform)
{
    std::vector<QCoro::Task<ProviderQuota>> fetches;
    {
        TestPlatform platform;
        QuotaFetchers fetchers;
        fetchers.install({});
        std::stop_source stop;
        for (const auto &[provider, fetch] : fetchers.byProvider)
            fetches.push_back(fetch(stop.get_token()));
        QThreadPool::globalInstance()->waitForDone();
        stop.request_stop();
    }
    for (auto &fetch : fetches)
        EXPECT_FALSE(wait(std::move(fetch)).isUsable());
}
