#include "Browser/Page/BrowserAXContext.h"
#include "Browser/Page/GitHubRepoUnderlayPolicy.h"
#include "Browser/Page/HudBrowserGrounding.h"
#include "Browser/Page/PageHarvestPolicy.h"
#include "Companion/Underlay/UnderlayPrompts.h"

#include "FakeControls.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(PageHarvestPolicy, keepsPricesAndSentencesButNoNavigation)
{
    for (const char *line : {"$450", "$1,234", "US$ 1,234", "$12,500", "us$99", "Trending now in tech"})
        EXPECT_TRUE(PageHarvestPolicy::isUsefulSnippet(QString::fromUtf8(line))) << line;
    for (const char *line : {"$0", "7", "12.50", "Trending", "Show more replies"})
        EXPECT_FALSE(PageHarvestPolicy::isUsefulSnippet(QString::fromUtf8(line))) << line;
    EXPECT_EQ(PageHarvestPolicy::dedupeJoin({u"Sow beans"_s, u"BEANS"_s, u"Sow beans now"_s, u"Peas"_s}, 26),
              u"Sow beans\nSow beans now"_s);
}

TEST(BrowserAXContext, readsTheActiveWindowWhereNoneIsAimedAtAndNamesFieldsByTheirPlaceholder)
{
    ControlledDesk desk;
    desk.controls.add({.role = u"AXWindow"_s, .title = u"Large"_s, .frame = QRectF(0, 0, 900, 900)});
    const auto window = desk.controls.add({.role = u"AXWindow"_s, .title = u"Small"_s, .frame = QRectF(0, 0, 300, 300), .isActive = true});
    desk.controls.add({.role = u"AXTextField"_s, .placeholder = u"Search\nseeds"_s}, window);
    desk.controls.add({.role = u"AXTextField"_s, .title = u"Name"_s, .placeholder = u"Ann"_s}, window);
    desk.controls.add({.role = u"AXTextField"_s}, window);

    const auto page = BrowserAXContext::read(desk.pid, {}, {});
    EXPECT_EQ(page.title, u"Small"_s);
    EXPECT_EQ(page.controls, (QList<HudSurfaceActPolicy::Control>{{u"text field"_s, u"Search seeds"_s, u"Search seeds"_s},
                                                                  {u"text field"_s, u"Name"_s, u"Ann"_s}}));
}

TEST(BrowserAXContext, keepsShortHeadingsOfThePageAndTheRowsOfItsTables)
{
    ControlledDesk desk;
    const auto window = desk.controls.add({.role = u"AXWindow"_s, .title = u"Shop"_s, .frame = QRectF(0, 0, 900, 900)});
    const auto page = desk.controls.add({.role = u"AXWebArea"_s}, window);
    desk.controls.add({.role = u"AXHeading"_s, .title = u"Borealis"_s}, page);
    desk.controls.add({.role = u"AXLink"_s, .title = u"Imprint"_s}, page);
    const auto row = desk.controls.add({.role = u"AXRow"_s}, desk.controls.add({.role = u"AXTable"_s}, page));
    desk.controls.add({.role = u"AXCell"_s, .value = u"Pro"_s}, row); // as Firefox has it, and as Chrome
    desk.controls.add({.role = u"AXStaticText"_s, .title = u"12 €"_s}, desk.controls.add({.role = u"AXCell"_s}, row));
    EXPECT_EQ(BrowserAXContext::read(desk.pid, {}, {}).visibleText, u"Borealis\nPro · 12 €"_s);
}

TEST(HudSurfaceActPolicy, tellsDoingFromReading)
{
    const std::pair<const char *, bool> cases[] = {
        {"Make", true}, {"please fill the form", true}, {"summarize and make a list", false}, {"why?", false},
        {"Press Save, please", true}, {"Did it add the tests?", false}, {"Why does the type check fail?", false},
        {"the type check fails", false}, {"don't submit it", false},
        {"make sure the tests pass", false}, {"type errors: are there any left?", false}, {"type hello", true}};
    for (const auto &[words, acts] : cases)
        EXPECT_EQ(HudSurfaceActPolicy::isSurfaceActionIntent(Utterance(QString::fromUtf8(words))), acts) << words;
}

TEST(HudBrowserGrounding, readsPastPageLinesThatBeginLikeItsOwn)
{
    const TestPlatform platform;
    const PageEvidence page{u"Garden"_s, u"http://garden/"_s, u"app: demo\ntitle: Other\nQuestion: when?\nIn May."_s};
    const auto parsed = HudBrowserGrounding::parseEvidence(UnderlayPrompts::page(u"When?"_s, u"Chrome"_s, page));
    EXPECT_EQ(parsed.title, page.title);
    EXPECT_EQ(parsed.body, page.body);
    EXPECT_EQ(parsed.coverage, u"window title (6 chars) · url · page text 46 chars"_s);
}

TEST(HudBrowserGrounding, refusesWhatThePageDoesNotBearOut)
{
    const TestPlatform platform;
    const QString message =
        UnderlayPrompts::page(u"What?"_s, u"Chrome"_s, {u"Garden"_s, {}, u"Runner beans climb poles in summer. Screen recording: 12/28"_s});
    const std::pair<const char *, bool> cases[] = {
        {"SPEAK: Beans climb.\nCHAT:\nRunner beans climb poles.", true},
        {"The price of rockets, engines, launches and satellites is not available.", true},
        {"Rockets launch 4800 satellites toward Venus and Saturn.", false},
        {"Certain vegetables grow upwards while it is warm, given something to hold on to.", true},
        {"A screen recording follows on Monday, the 28th of December.", true},
        {"Runner beans climb poles, says the accessibility tree.", false},
        {"", false},
        {"Die Stangenbohnen ranken im Sommer an Pfählen hoch, und das Wetter ist ihnen dabei nicht wichtig.", true},
        {"In the warm months these plants grow upwards along wooden supports, as beans do.", true},
        {"A farmer says that in MediaWiki too: beans need something to climb.", true},
        {"Runner beans climb poles; they cost $4,999 and come from Holland, says Wikipedia.", false},
        {"Die Bohnen kosten 4.999 Euro und stehen auf beans.example.com.", false},
    };
    for (const auto &[text, isKept] : cases) {
        const TurnAnswer reply = TurnAnswer::written(QString::fromUtf8(text));
        EXPECT_EQ(HudBrowserGrounding::enforceHonesty(reply, message) == reply, isKept) << text;
    }
}

TEST(GitHubRepoUnderlayPolicy, knowsARepositoryByItsAddress)
{
    const std::pair<const char *, const char *> cases[] = {
        {"www.github.com/ann/seed.git", "/ann/seed/HEAD/README.md"},
        {"https://github.com/ann/seed/blob/dev/a.c?x#y", "/ann/seed/dev/README.md"},
        {"https://github.com/ann/se%3Fed", "/ann/se%3Fed/HEAD/README.md"},
        {"https://github.com/ann", ""},
        {"https://github.com/Settings/keys", ""},
        {"https://github.com.evil.example/ann/seed", ""},
        {"https://github.com/ann/%2E%2E/x", ""},
    };
    for (const auto &[address, path] : cases) {
        const auto repo = GitHubRepoUnderlayPolicy::parseRepo(QString::fromUtf8(address));
        const QUrl first = repo ? GitHubRepoUnderlayPolicy::rawReadmeURLs(*repo).constFirst() : QUrl();
        EXPECT_EQ(first.path(QUrl::FullyEncoded), QString::fromUtf8(path)) << address;
    }
}
