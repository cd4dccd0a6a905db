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

TEST(HudBrowserGrounding, holdsAnAnswerBackOnlyWhereNothingWasRead)
{
    const TestPlatform platform;
    const TurnAnswer answer = TurnAnswer::written(u"Rockets launch 4800 satellites toward Venus."_s);
    const auto answerTo = [&answer](const PageEvidence &page) {
        return HudBrowserGrounding::enforceHonesty(answer, UnderlayPrompts::page(u"What?"_s, u"Chrome"_s, page));
    };
    EXPECT_EQ(answerTo({u"Garden"_s, {}, u"title: Beans\ntext: (empty)\nBeans climb."_s}), answer);
    EXPECT_EQ(answerTo({.title = u"Garden"_s, .controls = {{u"button"_s, u"Order"_s}}}), answer);
    const QString refusal = answerTo({.title = u"Garden"_s}).display;
    EXPECT_TRUE(refusal.contains("Window title: Garden\n"_L1) && refusal.endsWith(u"Covered: window title (6 chars) · no page body text"_s))
        << refusal.toStdString();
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
