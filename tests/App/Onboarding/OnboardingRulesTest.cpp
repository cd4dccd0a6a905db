#include "App/Onboarding/InstalledAppProbe.h"
#include "App/Onboarding/OnboardingSpawn.h"
#include "App/Onboarding/TutorialDrill.h"

#include "FakeApplications.h"
#include "FakeTerminals.h"
#include "TestCredentials.h"

using namespace Qt::StringLiterals;

TEST(TutorialDrills, hearTheirPhrases)
{
    const std::pair<QString, bool> typed[] = {
        {u"Remind me to call Mom on Friday afternoon."_s, true},
        {u"Remindmetocall mom friday afternoon"_s, true},
        {u"remind me to call mom"_s, false},
        {u"afternoon friday mom call to me remind"_s, false},
        {{}, false},
    };
    for (const auto &[text, counts] : typed)
        EXPECT_EQ(TutorialDrills::matchesTypePastePhrase(text), counts) << text.toStdString();

    const struct { QString text, name; bool counts; } spoken[] = {
        {u"Hey, Ilvane! What’s up?"_s, u"Ilvane"_s, true}, {u"hey vessel what is that"_s, u"Ilvane"_s, true},
        {u"hey Ilvane"_s, u"Ilvane"_s, false}, {u"what's up"_s, u"Ilvane"_s, false},
        {u"hey mary jo what time is it"_s, u"Mary-Jo"_s, true}, {u"hey vessa what's up"_s, u"Nova"_s, false},
    };
    for (const auto &[text, name, counts] : spoken)
        EXPECT_EQ(TutorialDrills::matchesTalkPhrase(text, name), counts) << text.toStdString();
}

struct OnboardingProbes : TestCredentials
{
    void install(const char *name, const QByteArray &script) const
    {
        write(name, "#!/bin/sh\n" + script + '\n');
        QFile::setPermissions(inHome(name), QFile::ReadOwner | QFile::ExeOwner);
    }

    const TestVariable path{"PATH", "/nowhere"};
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    FakeTerminals &terminals = platform.use<FakeTerminals>(platform.terminals);
};

TEST_F(OnboardingProbes, findNeighborsOnceAndProposeThem)
{
    applications.applications = {{1, u"com.apple.Terminal"_s}, {2, u"com.microsoft.VSCode"_s}};
    applications.identifiers = {{u"wispr flow"_s, {}}, {u"visual studio code"_s, {}}, {u"gimp"_s, {}}};
    install(".local/bin/tmux", {});

    const QList<OnboardingNeighbor> found = InstalledAppProbe::scan();
    QStringList ids;
    for (const OnboardingNeighbor &neighbor : found)
        ids << neighbor.id;
    EXPECT_EQ(ids.join(u' '), u"wispr vscode terminal tmux"_s);

    using enum CodingSurfaceKind;
    const auto host = [](CodingSurfaceKind surface, const QString &wanted, const QList<OnboardingNeighbor> &detected) {
        return OnboardingSpawnRecipe::make(surface, wanted, wanted, {}, detected).appName;
    };
    EXPECT_EQ(host(Both, u"tmux"_s, found), u"tmux"_s);
    EXPECT_EQ(host(Tui, u"ghostty"_s, found), u"Terminal"_s);
    EXPECT_EQ(host(Ide, u"cursor"_s, found), u"VS Code"_s);
    EXPECT_EQ(host(Ide, u"unknown"_s, {}), u"Cursor"_s);
}

TEST_F(OnboardingProbes, launchCheckKeepsTheOutputOnScreen)
{
    const auto spawn = [](const QString &host) { return wait(OnboardingSpawn::defaultSpawn({host, u"echo pong"_s})).line; };

    const QString inTmux = spawn(u"tmux"_s);
    EXPECT_TRUE(inTmux.startsWith("OK:"_L1) && !inTmux.contains("read -r"_L1)) << inTmux.toStdString();
    EXPECT_EQ(terminals.opened.takeLast().line, u"tmux new -A -s brillhaven 'echo pong; read -r x'"_s);

    spawn(u"Ghostty"_s);
    EXPECT_EQ(terminals.opened.takeLast().line, u"echo pong"_s) << "it is not installed";
    install("ghostty", "echo \"$1 $3 $4\" > \"$0.arguments\"");
    const TestVariable withGhostty{"PATH", platform.folders.home.toUtf8()};
    applications.places[u"com.github.ghostty"_s] = u"/usr/bin/env"_s;
    EXPECT_EQ(spawn(u"Ghostty"_s), u"OK: launch request sent to Ghostty for `echo pong`. Check the terminal output."_s);
    EXPECT_TRUE(waitUntil([this] { return read("ghostty.arguments") == "-e -lc echo pong; read -r x\n"; }));

    EXPECT_EQ(spawn(u"Cmux"_s), u"FAILED: cmux is not installed."_s);
    EXPECT_TRUE(terminals.opened.isEmpty());
}
