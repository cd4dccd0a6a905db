#include "Platform/Json.h"
#include "Quota/Claude/ClaudeScreen.h"
#include "Quota/Grok/GrokQuotaFetcher.h"
#include "Quota/Grok/GrokWebBilling.h"

#include "Support.h"

using namespace Qt::StringLiterals;

static QString summary(const QList<QuotaWindow> &windows)
{
    QStringList facts;
    for (const QuotaWindow &window : windows) {
        facts << window.label + u' ' + QString::number(window.usedPercent)
                + (window.resetsAt ? window.resetsAt->toUTC().toString(u" MM-dd") : QString())
                + (window.detail ? u' ' + *window.detail : QString());
    }
    return facts.join(u"; ");
}

TEST(GrokCredits, becomeWindows)
{
    const struct { QByteArray document; QString shown; } cases[] = {
        {R"({"monthlyLimit": {"val": 5000}, "usage": {"totalUsed": {"val": 1234}}, "currentPeriod": {"end": "2026-12-28T00:00:00Z"},
             "billingCycle": {"billingPeriodEnd": "2027-01-09T00:00:00Z"}, "onDemandCap": {"val": 100}, "onDemandUsed": {}})",
         u"Month 24.68 01-09 $12.34 / $50.00; On-demand 0 12-28 $0.00 / $1.00"_s},
        {R"({"config": {"creditUsagePercent": 140, "monthlyLimit": {"val": 1}, "used": {}, "productUsage": [
             {"product": " PRODUCT_GROK_Build ", "usagePercent": -3}, {"usagePercent": "4"}, {"product": "PRODUCT_", "usagePercent": 5}]}})",
         u"Credits 100; GROK Build 0; Product 5"_s},
        {R"({"monthlyLimit": {}, "used": {"val": 3}, "productUsage": [{"usagePercent": 5}, 1]})", u""_s},
        {R"({"config": {"used": {"val": 1.5}}})", u"Grok: credits response not decodable"_s},
        {"[]", u"Grok: credits response not decodable"_s},
        {R"({"config": null})", u"Grok: credits response has no config"_s},
        {R"({"topUpMethod": "card"})", u"Grok: credits response has no config"_s},
    };
    for (const auto &[document, shown] : cases) {
        const auto credits = GrokQuotaFetcher::parseCredits(Json::parse(document), {});
        EXPECT_EQ(credits ? summary(credits->quota.windows) : credits.error().message, shown) << document.toStdString();
    }
}

TEST(GrokWebBilling, picksTheFigureOutOfAnUnknownMessage)
{
    const auto frame = [](char flag, const QByteArray &payload) { return flag + QByteArray(3, 0) + char(payload.size()) + payload; };
    const auto data = [&](const char *hex) { return frame(0, QByteArray::fromHex(hex)); };
    const auto noPercent = u"Grok: could not locate usage percent in billing response"_s;
    const struct { QByteArray body; QString shown; } cases[] = {
        {data("0a05 0d00002a42"), u"42.5"_s},
        {data("0d00001643 1a05 0d00004041"), u"12"_s}, // 150 is no share
        {data("1205 0d00004041 0d00002842"), u"42"_s}, // the shallower one
        {data("0d00002842 1080a4a7da06 0a08 2a06 0880e6fe8907"), u"42 1900000000"_s}, // 1.5.1 before an earlier time
        {data("0d00002842 0affffffffffffffffff01"), u"42"_s}, // a length beyond all bounds
        {data("0a0d 0a0b 0a09 0a07 0a05 0d00002842"), noPercent}, // too deep
        {data("0832"), noPercent},
        {data("0a04 3202 0801 1080a4a7da06"), u"Grok: signed in, but no usage numbers yet — run `grok login`, then Retry"_s},
        {data("0a05 0d00002a42").chopped(1), u"Grok: empty billing response"_s},
        {data("0d00002842") + frame('\x80', "grpc-status: 0\r\n"), u"42"_s},
        {frame('\x80', "Grpc-Status:16\r\n"), u"Grok: web session rejected — run `grok login`"_s},
        {frame('\x80', "grpc-status:9\r\ngrpc-message:No%20personal%20team\r\n"), u"Grok: team usage not exposed by this billing surface"_s},
        {frame('\x80', "grpc-status:13\r\ngrpc-message:100%\r\n"), u"Grok billing RPC failed (13): "_s},
    };
    for (const auto &[body, shown] : cases) {
        const auto found = GrokWebBilling::parse({.status = 200, .body = body}, QDateTime::fromSecsSinceEpoch(1'790'000'000));
        const QString reset = found && found->resetsAt ? u" %1"_s.arg(found->resetsAt->toSecsSinceEpoch()) : QString();
        EXPECT_EQ(found ? QString::number(found->usedPercent) + reset : found.error().message, shown) << body.toHex().toStdString();
    }
}

TEST(ClaudeScreen, takesEachFigureFromItsOwnSection)
{
    const struct { QByteArray output; QString shown; } cases[] = {
        {"Current week (all models)\r\n\x1b[2m45% left\x1b[0m\r\nCurrent session\r\nResets soon\r\n12.5 % remaining\r\nResets 7pm\r\n",
         u"5h 87.5 Resets 7pm; Week 55"_s},
        {"Current session\n11% used\nResets 7pm\n12% used\n101% used\n13% Used", u"5h 12"_s},
        {"esc to closeCurrent week (all models)\n55% used\nResets Dec 30Current week (Sonnet only)\n7% used", u"Week 55"_s},
        {"Current session\nUsage credits\n7% used\nthe current session\n9% used", u""_s},
    };
    for (const auto &[output, shown] : cases)
        EXPECT_EQ(summary(ClaudeScreen::parseWindows(ClaudeScreen::text(output))), shown) << output.toStdString();
}
