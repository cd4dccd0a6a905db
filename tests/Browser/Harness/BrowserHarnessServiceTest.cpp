#include "Browser/Harness/BrowserHarnessService.h"

#include "Settings/ToolSettings.h"

#include "StrangersPorts.h"
#include "TestHarness.h"
#include "TestVariable.h"

#include <QCoreApplication>
#include <QTcpServer>

#include <deque>

using namespace Qt::StringLiterals;

/// A browser of one tab, which shows the inbox.
constexpr char browser[] = R"(
page = {"url": "https://mail.google.com/mail/u/0/#inbox"}
print("ENV:", os.environ["BH_TELEMETRY"], os.environ["BH_RECORD"], os.environ["BU_CDP_URL"])
def page_info(): return page
def new_tab(url):
    assert HINT != "offline"
    page["url"] = url
def wait_for_load(): pass
def ensure_real_tab(): pass
def js(source):
    assert not source.startswith("location.href")
    if "location.hash" in source and HINT != "stuck": page["url"] += "#spam"
    if "discard" in source: print("DELETED")
    return {"price": 99}
)";

TEST(BrowserHarnessService, runsEachModeButDeletesOnlyConfirmedSpam)
{
    TestPlatform platform;
    platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1;
    const TestVariable endpoint("BU_CDP_URL", "http://127.0.0.1:1"), telemetry("BH_TELEMETRY", "1");
    installHarness(platform, "browser-harness", browser);
    BrillhavenSettings::browserHarnessEnabled.set(true);
    BrillhavenSettings::browserHarnessTermsVersion.set(u"2"_s);
    EXPECT_TRUE(wait(BrowserHarnessService::runTask(u"read"_s, {}, true)).toolLine().contains("Browser control is off."_L1));
    BrillhavenSettings::browserHarnessTermsVersion.set(u" 1\n"_s);

    const struct { const char *task, *hint; bool confirmed; const char *part; } cases[] = {
        {"remove the junk", "", false, "BLOCKED: browser_task — Destructive"},
        {"clear my spam", "", true, "DELETED"},
        {"clear my spam", "stuck", true, "RESULT: Failed spam flow"},
        {"clear my spam", "stuck", true, "PARTIAL: browser_task"},
        {"read http://a.example", "offline", false, "PARTIAL: browser_task"},
        {"take the research tour", "offline", false, R"("stops": 0)"},
        {"take the research tour", "", false, R"("mode": "multi_site_research_tour", "stops": 4)"},
        {"remove the junk drawer from my cart", "", true, "MODE: general_action"},
        {"read my spam, don't delete anything", "", false, "MODE: general_action"},
        {"click 'Save'", "at https://example.org/ it's 'here'", false, "NAV: https://example.org/\n"},
        {"look", "", false, "OK: browser_task — ENV: 0 0 http://127.0.0.1:1\n"},
        {"flight_compare\nSOURCE one: https://kayak.example/a).", "", false, R"({"site": "Kayak", "url": "https://kayak.example/a",)"},
        {"open http://a.example/multi-site-demo, then read the research", "", false, "NAV: http://a.example/multi-site-demo\n"},
        {"say connection refused", "", false, "PARTIAL: browser_task"},
    };
    for (const auto &[task, hint, confirmed, part] : cases) {
        const QString line = wait(BrowserHarnessService::runTask(QString::fromUtf8(task), QString::fromUtf8(hint), confirmed)).toolLine();
        EXPECT_PRED_FORMAT2(testing::IsSubstring, part, line.toStdString());
        EXPECT_EQ(line.contains("DELETED"_L1), QByteArray(part) == "DELETED") << task;
    }
}

TEST(BrowserHarnessService, givesNoTaskToAnotherUsersBrowser)
{
    TestPlatform platform;
    platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + "/../src"_L1;
    const TestVariable endpoint("BU_CDP_URL", "");
    installHarness(platform, "browser-harness", browser);
    BrillhavenSettings::browserHarnessEnabled.set(true);
    BrillhavenSettings::browserHarnessTermsVersion.set(u"1"_s);
    const auto look = [] { return wait(BrowserHarnessService::runTask(u"look"_s, {}, false)).toolLine(); };

    std::deque<QTcpServer> strangers;
    const struct { quint16 port; const char *part; } cases[] = {
        {9222, "http://127.0.0.1:9229\n"}, {9229, "http://127.0.0.1:9333\n"}, {9333, "belong to another user of this computer."}};
    for (const auto &[port, part] : cases) {
        ASSERT_TRUE(strangers.emplace_back().listen(QHostAddress::LocalHost, port));
        const StrangersPorts ports;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, part, look().toStdString());
    }
}
