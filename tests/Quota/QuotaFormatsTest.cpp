#include "Quota/JWTPayload.h"
#include "Quota/QuotaDates.h"
#include "Quota/QuotaLine.h"
#include "Quota/QuotaHTTP.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(QuotaDates, readsOnlyWholeTimesWithAZone)
{
    const QDateTime noon({2025, 6, 1}, {12, 0}, Qt::UTC);
    EXPECT_EQ(QuotaDates::parse(u"2025-06-01T12:00:00Z"_s), noon);
    EXPECT_EQ(QuotaDates::parse(u"2025-06-01T12:00:00.5Z"_s), noon.addMSecs(500));
    EXPECT_EQ(QuotaDates::parse(u"2025-06-01T14:00:00.123456789+02:00"_s), noon.addMSecs(123));
    for (const QString &text : {u""_s, u"2025-06-01"_s, u"2025-06-01T12:00:00"_s, u"1748779200"_s, u"2025-13-01T12:00:00Z"_s})
        EXPECT_FALSE(QuotaDates::parse(text)) << text.toStdString();
}

TEST(JWTPayload, decodesTheClaimsOrSaysWhyNot)
{
    EXPECT_EQ(JWTPayload::decode(u"x.eyJzdWIiOiI_Pz4-In0"_s)->value("sub"_L1).toString(), u"?\?>>"_s);
    EXPECT_EQ(JWTPayload::decode(u"plain"_s).error().message, u"Token is not a JWT"_s);
    for (const QString &token : {u"a..c"_s, u"a.e3*0.c"_s, u"a.W10.c"_s, u"a.e30ge.c"_s})
        EXPECT_EQ(JWTPayload::decode(token).error().message, u"JWT payload is not decodable"_s) << token.toStdString();
}

TEST(QuotaHTTP, handsOnEveryStatusAndFailsOnlyWithoutOne)
{
    const TestServer server("500 Oops", "broken");
    const auto answer = wait(QuotaHTTP::get(server.url(), {}));
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->status, 500);
    EXPECT_EQ(answer->body, "broken");
    ASSERT_TRUE(wait(QuotaHTTP::get(server.url(), {{"ACCEPT", "text/plain"}})));
    EXPECT_EQ(server.requests()[0].headers["accept"], "application/json");
    EXPECT_EQ(server.requests()[1].headers["accept"], "text/plain");

    const TestServer mute({{.status = "", .end = TestAnswer::Broken}});
    EXPECT_EQ(wait(QuotaHTTP::postJSON(mute.url(), {})).error().kind, QuotaFetchError::Network);
}

TEST(QuotaLine, shortensAnErrorToItsAdvice)
{
    const struct { QString error, shown; } cases[] = {
        {u"Cursor: gone — re-auth at https://cursor.com/dashboard or open Cursor"_s, u"re-auth or open Cursor"_s},
        {u"Cursor: gone — https://cursor.com"_s, u"gone — https://cursor.com"_s},
        {u"A — b — the rest is far too long to be shown"_s, u"b — the rest is far too long to…"_s},
        {u"Claude: CLI account has no subscription usage windows"_s, u"CLI account has no subscription…"_s},
        {u"Claude: CLI missing — install Claude Code and login"_s, u"install Claude Code and login"_s},
        {u"HTTP 500"_s, u"HTTP 500"_s},
        {uR"(HTTP 429: {"error":{"type":"rate_limit"}})"_s, u"too many requests"_s},
    };
    for (const auto &[error, shown] : cases)
        EXPECT_EQ(QuotaLine::of({.error = error}, {}).shortError, shown);
}

TEST(QuotaLine, explainsEveryWindowAndTheAgeOfTheReading)
{
    const QDateTime now(QDate(2026, 12, 26), QTime(19, 0), Qt::UTC);
    const ProviderQuota quota{.identity = u"Pro"_s,
                              .windows = {{u"Week"_s, 42.5, now, u"credits 3"_s}, {u"5h"_s, 1, QDateTime::fromSecsSinceEpoch(0)}},
                              .updatedAt = now.addSecs(-3599)};
    const QuotaLine line = QuotaLine::of(quota, {.now = now, .locale = QLocale::German, .timeZone = QTimeZone::utc()});
    EXPECT_EQ(line.help, u"Pro\nWeek: 43% used · credits 3 · resets Dez. 26, 2026 at 19:00\n5h: 1% used\nUpdated 59m ago\n↻ re-reads local sessions"_s);
    ASSERT_EQ(line.rows.size(), 1);
    EXPECT_EQ(line.rows.first().help, u"Weekly: 43% used"_s);
}
