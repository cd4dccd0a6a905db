#include "Sessions/Stores/SessionIslandPrefs.h"

#include "Platform/Storage/Files.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

#include "TestCards.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace TestCards;

static QString prefsFile(const Platform &platform)
{
    return platform.folders.data + u"/Brillhaven/island-session-prefs.json"_s;
}

TEST(SessionIslandPrefs, countsAndSavesWhatIsHidden)
{
    const TestPlatform platform;
    {
        SessionIslandPrefs prefs;
        EXPECT_EQ(prefs.hide({u" "_s}) + prefs.unhide({}), 0);
        prefs.hideProject(u" "_s);
        prefs.setCustomTitle(u" "_s, u"x"_s);
        EXPECT_EQ(prefs.revision(), 0);

        EXPECT_EQ(prefs.hide({u"c"_s, u" b "_s, u""_s, u"a"_s, u"b"_s}), 3);
        EXPECT_EQ(prefs.hide({u"a"_s}), 0);
        prefs.hideProject(u" MyApp "_s);
        EXPECT_EQ(prefs.unhide({u" b"_s, u"myapp"_s}), 1);
        EXPECT_EQ(prefs.revision(), 4);
    }
    EXPECT_EQ(Files::firstBytes(prefsFile(platform), 999),
              R"({"customTitles":{},"hiddenIds":["a","c"],"hiddenProjects":["myapp"]})");
}

TEST(SessionIslandPrefs, losesNothingToAMissingKey)
{
    const TestPlatform platform;
    ASSERT_TRUE(Files::replace(prefsFile(platform), R"({"hiddenIds":["a"],"customTitles":{"a":"Mine"}})"));
    SessionIslandPrefs().hideProject(u"web"_s);
    EXPECT_EQ(Files::firstBytes(prefsFile(platform), 999),
              R"({"customTitles":{"a":"Mine"},"hiddenIds":["a"],"hiddenProjects":["web"]})");
    SessionIslandPrefs().clearAllHidden();
    EXPECT_EQ(Files::firstBytes(prefsFile(platform), 999),
              R"({"customTitles":{"a":"Mine"},"hiddenIds":[],"hiddenProjects":[]})");
}

TEST(SessionIslandPrefs, titlesACardByTheBestItHas)
{
    const TestPlatform platform;
    SessionIslandPrefs prefs;
    AgentSession card{.id = u"a"_s, .source = u"claude"_s, .cwd = u"/p/api"_s, .projectName = u" Shop "_s};
    prefs.setCustomTitle(u" a "_s, u' ' + u"e\u0301"_s.repeated(120));
    EXPECT_EQ(prefs.displayTitle(card), u"e\u0301"_s.repeated(80));
    prefs.setCustomTitle(u"a"_s, u"  "_s);
    EXPECT_FALSE(prefs.snapshot().customTitles.contains(u"a"_s));
    EXPECT_EQ(prefs.displayTitle(card), u"Shop"_s);
    card.projectName = u" "_s;
    EXPECT_EQ(prefs.displayTitle(card), u"api"_s);
    card.cwd.clear();
    EXPECT_EQ(prefs.displayTitle(card), u"Claude"_s);
}

TEST(SessionIslandPrefsPolicy, knowsACardAgainWhenItsProcessHasGone)
{
    const QString session = u"01a292c0-aaaa-7bbb-8ccc-ddddeeeeffff"_s;
    AgentSession card{.id = u"pi:0033-51"_s, .source = u"pi"_s, .transcriptPath = u"/s/2026-12-20T12-00-00-000Z_"_s + session + u".jsonl"_s};
    const QString id = SessionIslandPrefsPolicy::lastingId(card);
    card.id = u"pi:"_s + session;
    EXPECT_TRUE(SessionIslandPrefsPolicy::isHidden(card, {id}));
    EXPECT_EQ(SessionIslandPrefsPolicy::displayTitle(card, {{id, u"Shed"_s}}), u"Shed"_s);

    card.projectName = u"acme"_s;
    card.projectFolder = u"/w/acme"_s;
    card.cwd = u"/w/acme/packages/api"_s;
    EXPECT_EQ(SessionIslandPrefsPolicy::displayTitle(card), u"acme · packages/api"_s);
}

TEST(SessionIslandPrefsPolicy, hidesChildrenWithAHiddenParentOrAHostsProject)
{
    const QList<AgentSession> cards{
        {.id = u"hosted"_s, .projectName = u"web-client"_s, .parentSessionId = u"app:x"_s},
        {.id = u"app:x"_s, .projectName = u"web"_s},
        {.id = u"plain"_s, .source = u"claude"_s, .projectName = u" WEB "_s},
        {.id = u"stays"_s, .projectName = u"web-client"_s, .parentSessionId = u"plain"_s},
        {.id = u"orphan"_s, .parentSessionId = u"gone"_s},
        {.id = u"hidden"_s},
        {.id = u"nameless"_s},
    };
    EXPECT_EQ(ids(SessionIslandPrefsPolicy::visibleSessions(cards, {u"gone"_s, u"hidden"_s}, {u"web"_s, u""_s})),
              u"stays nameless"_s);
}
