#include "App/Updates/AppUpdateService.h"

#include "Platform/Facilities/Power.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace AppUpdatePolicy;

static const QByteArray document = R"({"tag_name":"v0.4.0","draft":false,"prerelease":false,"assets":[
    {"name":"a.zip","browser_download_url":"https://example.test/a.zip"},
    {"name":"a.dmg","browser_download_url":"https://example.test/a.dmg"},
    {"name":"b.dmg","browser_download_url":"https://example.test/b.dmg"}]})";

static QString shown(const std::optional<Release> &release)
{
    return release ? release->version + u' ' + release->url.toString() : QString();
}

TEST(AppUpdatePolicy, comparesTheNumbersOfVersions)
{
    using Order = std::strong_ordering;
    const std::tuple<QString, QString, Order> cases[] = {
        {u"0.3.18"_s, u"0.3.9"_s, Order::greater}, {u"2"_s, u"10"_s, Order::less},
        {u"1.2"_s, u"1.2.0"_s, Order::equal},      {u"1.2.3-beta"_s, u"1..+2"_s, Order::equal},
        {u"1. 9.2"_s, u"1.2"_s, Order::equal},     {u"99999999999999999999.1"_s, u"2"_s, Order::less},
    };
    for (const auto &[version, other, order] : cases)
        EXPECT_TRUE(compare(version, other) == order) << version.toStdString();
}

TEST(AppUpdatePolicy, takesOnlyAFinishedReleaseWithASecureImage)
{
    EXPECT_EQ(shown(parseGitHub(document)), u"0.4.0 https://example.test/a.dmg"_s);
    const std::pair<const char *, const char *> spoilers[] = {
        {"v0", "V0"},
        {"4.0", "4.0-beta"},
        {"4.0", "4.0\\n"},
        {R"("draft":false,)", ""},
        {R"("draft":false)", R"("draft":true)"},
        {R"("prerelease":false)", R"("prerelease":true)"},
        {".dmg", ".DMG"},
        {"https://example.test/a.dmg", "http://example.test/a.dmg"},
        {"https://example.test/a.zip", ""},
    };
    for (const auto &[before, after] : spoilers)
        EXPECT_FALSE(parseGitHub(QByteArray(document).replace(before, after))) << before << " to " << after;
}

TEST(AppUpdatePolicy, findsVersionAndWebAddressInAFeed)
{
    const std::pair<QByteArray, QString> cases[] = {
        {R"(<title>9</title><link>https://a.test</link><enclosure SPARKLE:SHORTVERSIONSTRING="v2" url="http://b.test"/>)",
         u"v2 http://b.test"_s},
        {"<title>News</title><link>https://a.test</link><title>\n 1.5 is out</title>", u"1.5 https://a.test"_s},
        {"<title>1.5</title><link>file:///etc/passwd</link>", {}},
        {"<title>1.5</title><link>/bin/sh</link>", {}},
        {"<title>1.5</title><link>https://a.test</link>\xff", {}},
        {"<link>https://a.test</link>", {}},
    };
    for (const auto &[feed, found] : cases)
        EXPECT_EQ(shown(parseAppcast(feed)), found) << feed.toStdString();
}

TEST(AppUpdateService, remembersAnUpdateThroughFailuresAndRestarts)
{
    TestPlatform platform;
    platform.bundle.version = u"0.3.18"_s;
    const TestServer api({{.pieces = {document}}, {.status = "203 Copy", .pieces = {document}}});
    const TestServer feed("404 Not Found", "");
    AppUpdateService updates({api.url(), feed.url()});
    EXPECT_EQ(updates.lastCheckDetail(), u"Not checked yet"_s);

    updates.checkNow();
    updates.checkNow();
    ASSERT_TRUE(waitUntil([&] { return !updates.isChecking(); }));
    EXPECT_EQ(updates.lastCheckDetail(), u"Update ready: 0.4.0. This computer has 0.3.18."_s);
    EXPECT_EQ(api.requests().size() + feed.requests().size(), 1);

    updates.checkNow();
    ASSERT_TRUE(waitUntil([&] { return !updates.isChecking(); }));
    EXPECT_EQ(updates.lastCheckDetail(), u"Could not check for updates. Will retry automatically."_s);
    EXPECT_TRUE(updates.isOutdated());

    EXPECT_EQ(AppUpdateService().lastCheckDetail(), u"Update ready: 0.4.0"_s);
    EXPECT_EQ(AppUpdateService().downloadURL(), QUrl(u"https://example.test/a.dmg"_s));
    platform.bundle.version = u"0.4"_s;
    EXPECT_EQ(AppUpdateService().lastCheckDetail(), u"Last checked release: 0.4.0"_s);
}

TEST(AppUpdateService, checksAtLaunchAndThenDaily)
{
    TestPlatform platform;
    platform.bundle.version = u"2"_s;
    const TestServer feed("200 OK", "<title>1.5</title><link>http://a.test</link>");
    AppUpdateService updates({.feedURL = feed.url()});
    const auto checks = [&] {
        waitUntil([&] { return !updates.isChecking(); });
        return feed.requests().size();
    };

    updates.checkOnLaunchIfNeeded();
    EXPECT_EQ(checks(), 1);
    EXPECT_EQ(updates.lastCheckDetail(), u"Up to date: 2. Checked daily."_s);
    EXPECT_TRUE(AppUpdateService().downloadURL().isEmpty()) << "a stored address must be a secure one";

    updates.checkOnLaunchIfNeeded();
    platform.time().advance(23h);
    Q_EMIT platform.power->didWake();
    EXPECT_EQ(checks(), 1);
    platform.time().advance(1h);
    EXPECT_EQ(checks(), 2);

    platform.preferences->standard().set(u"updates.lastSuccess", platform.clock->now().toSecsSinceEpoch() + 3600);
    Q_EMIT platform.power->didWake();
    EXPECT_EQ(checks(), 3);
}
