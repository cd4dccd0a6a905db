#include "Windows/MacAppLauncher.h"

#include "Desktop/MacActionLog.h"
#include "Platform/Storage/Files.h"

#include "FakeApplications.h"
#include "FakeOpener.h"
#include "FakeTerminals.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace MacAppLauncher;

namespace {

struct MacAppLauncherTest : testing::Test
{
    MacAppLauncherTest()
    {
        EXPECT_TRUE(Files::replace(home + u"/Downloads/a#b.txt"_s, {}));
        applications.places = {{u"com.apple.Safari"_s, u"/b"_s}, {u"com.apple.Terminal"_s, u"/t"_s},
                               {u"org.example.Seeds"_s, u"/s"_s}, {u"org.example.Paint"_s, u"/p"_s},
                               {u"org.example.keychain"_s, u"/k"_s}};
        applications.identifiers = {{u"seeds"_s, u"org.example.Seeds"_s}};
        applications.applications = {{5, u"org.example.keychain"_s, u"Paint Secrets"_s},
                                     {6, u"org.example.Paint"_s, u"Big Paint"_s}, {8, u"unpacked"_s, u"unpacked"_s},
                                     {7, u"com.apple.Safari"_s, u"Safari"_s}};
    }

    QString line(QCoro::Task<MacActionResult> action) const { return wait(std::move(action)).toolLine().replace(home, u"HOME"_s); }

    TestPlatform platform;
    const QString home = platform.folders.home;
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    FakeOpener &opener = platform.use<FakeOpener>(platform.opener);
    FakeTerminals &terminals = platform.use<FakeTerminals>(platform.terminals);
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
};

} // namespace

TEST_F(MacAppLauncherTest, theFirstStepThatKnowsARequestDecidesAndLogsOnce)
{
    windows.windows = {{1, 9, {}, u"seeds"_s, {}}, {2, 9, {}, u"orders - Office Calc"_s, {}}};
    const struct { QString request, beginning; } cases[] = {
        {u" "_s, u"FAILED: open_app — open_app needs a name"_s},
        {u"office calc"_s, u"OK: open_app — Activated office calc."_s},
        {u"org.example.Keychain"_s, u"FAILED: open_app — Refusing to open a keyring program"_s},
        {u"iTerm2"_s, u"OK: open_terminal — Opened Terminal.\nBare shell only"_s},
        {u" Safari "_s, u"OK: open_app — Activated Safari. [bundle=com.apple.Safari label=Safari mode=activate]"_s},
        {u"org.example.Seeds"_s, u"OK: open_app — Opened org.example.Seeds. [label=org.example.Seeds mode=open-cli]"_s},
        {u"seeds"_s, u"OK: open_app — Opened seeds."_s},
        {u"paint"_s, u"OK: open_app — Activated Big Paint. [label=Big Paint mode=activate]"_s},
        {u"Unpacked"_s, u"OK: open_app — Activated unpacked."_s},
        {u"xcode"_s, u"FAILED: open_app — Couldn't find app for \"xcode\". recovery=If one of these is meant, open it: seeds. [wanted="_s},
        {u"example.org"_s, u"OK: open_path — Opened URL in default browser. [mode=open-cli url=https://example.org]"_s},
        {u"localhost:5173/a"_s, u"OK: open_path — Opened URL in default browser. [mode=open-cli url=http://localhost:5173/a]"_s},
        {u"DOWNLOADS"_s, u"OK: open_path — Opened folder HOME/Downloads. [isDir=true"_s},
        {u"com.example.Missing"_s, u"FAILED: open_app — Don't know how to open"_s},
        {u"README.md"_s, u"FAILED: open_path — Path not found: README.md"_s},
        {u"Notes.app"_s, u"FAILED: open_app — Don't know how to open \"Notes.app\"."_s},
    };
    for (const auto &[request, beginning] : cases) {
        EXPECT_EQ(line(openApp(request)).left(beginning.size()), beginning);
        EXPECT_EQ(MacActionLog::drainTurnTokens().count(u':'), 1) << request.toStdString();
    }
    EXPECT_EQ(applications.activated, (QList{7, 6, 8}));
}

TEST_F(MacAppLauncherTest, addressesAndPathsAreHandedOverAsTheyWereMeant)
{
    const struct { QString target; QUrl opened; } cases[] = {
        {u"HTTP://example.org/a#b"_s, QUrl(u"http://example.org/a#b"_s)},
        {u"slack://open"_s, QUrl(u"slack://open"_s)},
        {u"dev.to/x"_s, QUrl(u"https://dev.to/x"_s)},
        {u"mailto:ann@example.org?bcc=bob@example.org"_s, QUrl(u"mailto:ann@example.org?bcc=bob@example.org"_s)},
        {u"~/Downloads/a#b.txt"_s, QUrl::fromLocalFile(home + u"/Downloads/a#b.txt"_s)},
    };
    for (const auto &[target, opened] : cases) {
        EXPECT_TRUE(line(openPathOrURL(target)).startsWith("OK: open_path"_L1)) << target.toStdString();
        EXPECT_EQ(std::exchange(opener.opened, {}), QList{opened}) << target.toStdString();
    }
    EXPECT_TRUE(line(openPathOrURL(u"seeds"_s)).startsWith("OK: open_app"_L1));
    EXPECT_EQ(line(revealInFinder()), u"FAILED: reveal_in_finder — Path not found: HOME/Desktop [path=HOME/Desktop]"_s);
    EXPECT_TRUE(line(revealInFinder(u"~/Downloads/a#b.txt"_s)).contains("Shown in the file manager: HOME/Downloads/a#b.txt."_L1));
    EXPECT_EQ(opener.revealed, QStringList(home + u"/Downloads/a#b.txt"_s));

    opener.succeeds = false;
    for (const auto &[target, opened] : cases)
        EXPECT_TRUE(line(openPathOrURL(target)).startsWith(u"FAILED: open_path — Could not open "_s));
}

TEST_F(MacAppLauncherTest, aTerminalsResultSaysWhetherItsCommandRan)
{
    const auto didNotStart = TerminalNotOpened::DidNotStart;
    const struct { QString cwd, command; std::optional<TerminalNotOpened> failure; bool isInFront; QString beginning; } cases[] = {
        {u"~/Downloads"_s, u" npm test "_s, {}, true, u"OK: open_terminal — Opened Terminal at HOME/Downloads and ran `npm test`. ["_s},
        {u"~/gone"_s, u"rm -rf build"_s, {}, true, u"FAILED: open_terminal — There is no folder ~/gone, so nothing was run."_s},
        {u"~/gone"_s, u"grok"_s, {}, true, u"OK: open_grok — Opened Grok CLI in Terminal. Opened Terminal and ran `grok`. There is no folder ~/gone, so it began in the home folder. ["_s},
        {{}, u"codex"_s, {}, false, u"PARTIAL: open_agent — Opened Terminal and ran `codex`. Terminal not frontmost (Mail). recovery="_s},
        {{}, u"grok"_s, didNotStart, true,
         u"PARTIAL: open_grok — Opened Terminal. (could not auto-run `grok` — type it manually). Bare shell may be open"_s},
        {{}, {}, TerminalNotOpened::NoneInstalled, true, u"FAILED: open_terminal — No terminal program found."_s},
    };
    for (const auto &[cwd, command, failure, isInFront, beginning] : cases) {
        terminals.openFailure = failure;
        terminals.front.isInFront = isInFront;
        applications.front = {1, isInFront ? u"com.apple.Terminal"_s : u"com.apple.mail"_s, u"Mail"_s};
        EXPECT_EQ(line(openTerminal(cwd, command)).left(beginning.size()), beginning);
    }
    EXPECT_EQ(terminals.opened.first(2),
              (QList<FakeTerminals::NewWindow>{{home + u"/Downloads"_s, u"npm test"_s}, {{}, u"grok"_s}}));
}
