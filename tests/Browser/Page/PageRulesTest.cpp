#include "Browser/Page/BrowserAXContext.h"
#include "Browser/Page/GitHubRepoUnderlayPolicy.h"
#include "Browser/Page/HudBrowserGrounding.h"
#include "Desktop/Page/PageHarvestPolicy.h"
#include "Companion/Underlay/UnderlayPrompts.h"

#include "FakeControls.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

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

struct ShownPage : ControlledDesk
{
    AccessibleElement add(const char *role, const char *text, const AccessibleElement &parent, const char *layout = "block", bool isShowing = true)
    {
        const AccessibleElement added = controls.add({.role = QString::fromUtf8(role), .value = QString::fromUtf8(text), .isShowing = isShowing}, parent);
        controls.at(added).layout = QString::fromUtf8(layout);
        return added;
    }
    QString text() { return BrowserAXContext::read(pid, {}, {}).visibleText.value_or(QString()); }

    const AccessibleElement window = controls.add({.role = u"AXWindow"_s, .title = u"Shop"_s, .frame = QRectF(0, 0, 900, 900)});
    const AccessibleElement page = add("AXWebArea", "", window);
};

TEST(BrowserAXContext, readsAMailWithItsSenderAndSubject)
{
    ShownPage shown;
    shown.controls.at(shown.page).details.role = u"AXGroup"_s;
    shown.add("AXGroup", "Ann Lee", shown.page);
    const AccessibleElement frame = shown.add("AXGroup", "", shown.page);
    const AccessibleElement mail = shown.add("AXWebArea", "Lunch?", frame);
    shown.controls.at(mail).details.url = u"mailbox:///Inbox?number=1"_s;
    EXPECT_EQ(shown.text(), u"Ann Lee\nLunch?"_s);
}

TEST(BrowserAXContext, readsTheShortLinesOfAPageInItsOrderAndFirstWhatIsOnTheScreen)
{
    ShownPage shown;
    const AccessibleElement navigation = shown.add("AXGroup", "", shown.page);
    shown.controls.at(navigation).isNavigation = true;
    shown.controls.add({.role = u"AXLink"_s, .title = u"Imprint"_s, .value = u"Imprint"_s}, navigation);
    shown.add("AXHeading", "Team", shown.page);
    const AccessibleElement chat = shown.add("AXGroup", "", shown.page);
    shown.add("AXGroup", "Good morning", chat, "block", false);
    for (const char *line : {"Shall we have lunch?", "lunch?", "at 12", "at 12"})
        shown.add("AXGroup", line, chat);
    shown.add("AXTextField", "hidden", chat);
    shown.controls.at(shown.controls.at(chat).children.last()).details.isSecure = true;

    EXPECT_EQ(shown.text(), u"Team\nShall we have lunch?\nlunch?\nat 12\nat 12\nElsewhere on the page:\nGood morning"_s);
    EXPECT_EQ(BrowserAXContext::read(shown.pid, {}, {}).controls.value(1).label, u"Imprint"_s);
}

TEST(BrowserAXContext, knowsWhatStandsInThePagesFields)
{
    ShownPage shown;
    const AccessibleElement area = shown.add("AXTextArea", "Dear Ann,\nthe beans grow.", shown.page);
    const AccessibleElement mail = shown.add("AXTextArea", "", shown.page);
    shown.add("AXGroup", "Dear Bob,", mail);
    const auto areas = BrowserAXContext::read(shown.pid, {}, {}).areas;
    EXPECT_EQ(areas, (QList<std::pair<AccessibleElement, QString>>{{area, u"Dear Ann,\nthe beans grow."_s}, {mail, QString(QChar::ObjectReplacementCharacter)}}));
}

TEST(BrowserAXContext, saysThatALongPageGoesOn)
{
    ShownPage shown;
    for (int number = 1; number <= 30; ++number)
        shown.add("AXGroup", qPrintable(u"Chapter %1 "_s.arg(number) + u"word "_s.repeated(150)), shown.page);
    const QString first = shown.text();
    EXPECT_TRUE(first.contains("Chapter 15 "_L1) && first.endsWith("(The page goes on.)"_L1)) << first.toStdString();
}

TEST(BrowserAXContext, readsAlsoTheEndOfALog)
{
    ShownPage log;
    const QString text = u"begun \uFFFC\n%1\uFFFC\n%1failed: \uFFFC"_s.arg(u"compiled\n"_s.repeated(9000));
    const AccessibleElement lines = log.add("AXGroup", qPrintable(text), log.page);
    for (const char *link : {"#12", "#13", "#14"})
        log.add("AXLink", link, lines, "inline");
    EXPECT_TRUE(log.text().startsWith("begun #12\n"_L1) && log.text().endsWith("compiled\nfailed: #14"_L1)) << log.text().toStdString();
}

TEST(BrowserAXContext, readsLinesAndRowsAsThePageShowsThem)
{
    ShownPage shown;
    shown.add("AXLink", "Ann Lee", shown.add("AXGroup", "Ship to: \uFFFC, Oslo", shown.page), "inline"); // as Firefox has it
    const AccessibleElement paragraph = shown.add("AXGroup", "Due \uFFFC.", shown.page); // as Chrome has it
    shown.add("AXStaticText", "Due ", paragraph, "");
    shown.add("AXLink", "Friday", paragraph, "inline");
    shown.add("AXStaticText", ".", paragraph, "");
    for (const char *price : {"12 €", "7 €"}) {
        const AccessibleElement row = shown.add("AXGroup", "", shown.page, "table-row");
        shown.add("AXGroup", "Pens", row, "table-cell");
        shown.add("AXGroup", price, shown.add("AXGroup", "", row, "table-cell"));
    }
    const AccessibleElement whole = shown.add("AXGroup", "", shown.page, "table-cell"); // old pages are laid out as tables
    shown.add("AXGroup", "Left", whole);
    shown.add("AXGroup", "Right", whole);
    shown.add("AXGroup", "for each:\n    add()\n", shown.page);
    const AccessibleElement change = shown.add("AXGroup", "", shown.page, "table-row");
    shown.add("AXGroup", "7", change, "table-cell");
    shown.add("AXGroup", "+    print()", change, "table-cell");
    EXPECT_EQ(shown.text(), u"Ship to: Ann Lee, Oslo\nDue Friday.\nPens · 12 €\nPens · 7 €\nLeft\nRight\nfor each:\n    add()\n7 · +    print()"_s);
}

TEST(BrowserAXContext, readsALetterFromItsBeginningToItsEnd)
{
    ShownPage shown;
    shown.controls.at(shown.window).children.clear();
    const AccessibleElement letter = shown.controls.add({.role = u"AXGroup"_s}, shown.window);
    for (const QString &line : {u"Dear Ann,"_s, u"All is well."_s, u"The boat, too."_s, u"Yours, Bo"_s})
        shown.controls.add({.role = u"AXGroup"_s, .value = line, .roleDescription = u"paragraph"_s}, letter);
    shown.controls.at(letter).children.removeFirst(); // an office lists only what is in view
    shown.controls.at(letter).children.removeLast();
    EXPECT_EQ(shown.text(), u"Dear Ann,\nAll is well.\nThe boat, too.\nYours, Bo"_s);
}

TEST(BrowserAXContext, saysThatALongWindowGoesOn)
{
    ShownPage shown;
    shown.controls.at(shown.window).children.clear();
    for (int number = 1; number <= 30; ++number)
        shown.controls.add({.role = u"AXStaticText"_s, .value = u"Note %1 "_s.arg(number) + u"word "_s.repeated(150)}, shown.window);
    EXPECT_TRUE(shown.text().endsWith("(The page goes on.)"_L1));
}

TEST(BrowserAXContext, readsASheetRowByRowWithAddresses)
{
    ShownPage shown;
    shown.controls.at(shown.window).children.clear();
    const AccessibleElement document = shown.controls.add({.role = u"AXGroup"_s, .roleDescription = u"spreadsheet"_s}, shown.window);
    const AccessibleElement sheet = shown.controls.add({.role = u"AXTable"_s}, document);
    const auto add = [&](const QString &address, const QString &text, bool isShowing = true) {
        shown.controls.add({.role = u"AXCell"_s, .title = address, .value = text, .isShowing = isShowing}, sheet);
    };
    for (const auto &[address, text] : {std::pair(u"A1"_s, u"Item"_s), {u"B1"_s, u"Price"_s}, {u"A12"_s, u"Milk"_s}, {u"B12"_s, u"3"_s}})
        add(address, text);
    const QString view = u"The rows in view (in row 7, “B=” stands before the text of cell B7):\n1: A=Item · B=Price\n12: A=Milk · B=3"_s;
    EXPECT_EQ(shown.text(), view);

    for (int row = 13; row < 200; ++row)
        add(u"A%1"_s.arg(row), u"Beans "_s.repeated(15), false);
    add(u"B200"_s, u"591"_s, false);
    const QString text = shown.text();
    EXPECT_TRUE(text.startsWith(view + "\nRows out of view:\n13: A=Beans"_L1) && text.endsWith("\n200: B=591"_L1)) << text.toStdString();
    const auto gap = QRegularExpression(u"\n(\\d+): [^\n]+\n\\(Rows (\\d+) to (\\d+) are left out here, except those in view\\. [^\n]+\\)\n(\\d+): "_s).match(text);
    EXPECT_TRUE(gap.hasMatch() && gap.captured(1).toInt() + 1 == gap.captured(2).toInt() && gap.captured(3).toInt() + 1 == gap.captured(4).toInt()) << text.toStdString();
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

TEST(HudBrowserGrounding, holdsAnAnswerBackOnlyWhereNothingWasReadAndItInvents)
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
    for (const QString &honest : {u"The page’s text isn’t there: I couldn’t read it."_s, u"It is about a garden. Its text isn't readable for me."_s}) {
        const TurnAnswer said = TurnAnswer::written(honest);
        EXPECT_EQ(HudBrowserGrounding::enforceHonesty(said, UnderlayPrompts::page(u"What?"_s, u"Chrome"_s, {.title = u"Garden"_s})), said);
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
