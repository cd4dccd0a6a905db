#include "Sessions/LiveAgentKind.h"

#include "Safety/ForbiddenPlaces.h"
#include "Sessions/Feed/SessionCard.h"
#include "Sessions/Grouping/CLISessionGroupPolicy.h"
#include "Sessions/Orders/AgentRoutingPolicy.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectNames.h"
#include "Sessions/Questions/SessionQuery.h"
#include "Sessions/SessionCardUX.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace LiveAgentKinds;
using enum LiveAgentKind;

TEST(LiveAgentKind, isFoundBySourceWord)
{
    const struct { QString source; LiveAgentKind kind; } cases[] = {
        {u"CURSOR-CLI"_s, Cursor}, {u"velmora"_s, Other}, {u"open_grok"_s, OpenGrok}, {u"grok-local"_s, Grok},
        {u"quor"_s, Grok}, {u"pi_x"_s, Pi}, {u"pixi"_s, Other}, {u"my-open-code"_s, OpenCode}, {u"t3"_s, Other},
    };
    for (const auto &[source, kind] : cases)
        EXPECT_EQ(fromSource(source), kind) << source.toStdString();
    EXPECT_EQ(fromRawValue(u"other"), Other);
    EXPECT_FALSE(fromRawValue(u"Other"));
}

TEST(LiveAgentKind, eachIsKnownWhereverAgentsAreToldApart)
{
    const TestPlatform platform;
    const QString &home = platform.folders.home;
    const ForbiddenPlaces forbidden;
    const struct { LiveAgentKind kind; QString word, label, folder; AgentColors::AgentColor color; } cases[] = {
        {Cursor, u"cursor"_s, u"Cursor"_s, u".cursor"_s, AgentColors::Blue}, {Claude, u"claude"_s, u"Claude"_s, u".claude"_s, AgentColors::Tan},
        {Codex, u"codex"_s, u"Codex"_s, u".codex"_s, AgentColors::Lavender}, {Grok, u"grok"_s, u"Grok"_s, u".grok"_s, AgentColors::Amber},
        {OpenGrok, u"opengrok"_s, u"OpenGrok"_s, u".opengrok"_s, AgentColors::Green}, {Vaviru, u"vaviru"_s, u"Vaviru"_s, u".vaviru"_s, AgentColors::Green},
        {Pi, u"pi"_s, u"Pi"_s, u".pi"_s, AgentColors::Green}, {OpenCode, u"opencode"_s, u"OpenCode"_s, u".opencode"_s, AgentColors::Green},
    };
    ASSERT_EQ(std::size(cases), supported.size());
    for (const auto &[kind, word, label, folder, color] : cases) {
        SCOPED_TRACE(word.toStdString());
        const AgentSession card{.source = word, .cwd = u"/srv/shop"_s, .subtitle = u"live %1 · pid 7"_s.arg(label)};
        EXPECT_EQ(fromSource(word), kind);
        EXPECT_EQ(mentionedIn(u"ask %1 to go on"_s.arg(label)), kind);
        EXPECT_TRUE(SessionQuery(u"the %1 in shop"_s.arg(label)).namesAgent());
        EXPECT_EQ(*AgentRoutingPolicy::resolve(label), kind);
        EXPECT_EQ(isExecutableOf(kind, u"/usr/local/bin/"_s + word) || isExecutableOf(kind, u"/srv/%1/bin/%2"_s.arg(folder, word)),
                  runsInTerminal(kind)) << "without `pathSubstrings` its processes have no cards";
        EXPECT_EQ(card.sourceLabel(), label);
        EXPECT_EQ(SessionCard{card}.sourceColor(), color);
        EXPECT_EQ(CLISessionGroupPolicy::grouped({card}).value(0).header, label + u" (1)"_s);
        EXPECT_EQ(SessionCardUX::subtitle(card, home), card.cwd);
        EXPECT_TRUE(ProjectNames::isWeakProjectName(folder, home));
        EXPECT_EQ(ProjectFolders::isAgentConfigCwd(home + u'/' + folder + u"/x"_s, home), kind != Cursor);
        for (const QString &place : {folder, u".config/"_s + word, u".local/share/"_s + word})
            EXPECT_TRUE(forbidden.secretPathReason(u"%1/%2/config"_s.arg(home, place))) << place.toStdString();
    }
}

TEST(LiveAgentKind, isKnownByItsProgramAndNotByWhatThatSpeaksOf)
{
    const struct { LiveAgentKind kind; QString script; bool isOwn; } cases[] = {
        {Codex, u"/usr/local/bin/codex"_s, true}, {Codex, u"/usr/lib/node_modules/@openai/codex/dist/cli.js"_s, true},
        {Codex, u"/home/wren/codex/run.py"_s, false}, {Codex, u"codex.py"_s, false}, {Codex, u"codex_export"_s, false},
        {Vaviru, u"vaviru_cli.main"_s, true}, {Pi, u"/usr/bin/pi"_s, true}, {Pi, u"/srv/api"_s, false},
    };
    for (const auto &[kind, script, isOwn] : cases)
        EXPECT_EQ(isScriptOf(kind, script), isOwn) << script.toStdString();
    EXPECT_TRUE(isExecutableOf(Codex, u"/opt/vendor/bin/codex"_s));
    EXPECT_TRUE(isExecutableOf(OpenCode, u"/opt/opencode-ai/bin/opencode.exe"_s));
    EXPECT_FALSE(isExecutableOf(Codex, u"/home/wren/codex/.venv/bin/python"_s));
}

TEST(LiveAgentKind, isFoundInWhatTheUserSays)
{
    const struct { QString text; std::optional<LiveAgentKind> kind; } cases[] = {
        {u"ask Codex in opencode"_s, Codex}, {u"switch to open code"_s, OpenCode}, {u"open grok"_s, Grok},
        {u"start opengrok"_s, OpenGrok}, {u"tell Claude what Codex wrote"_s, Claude}, {u"open codex"_s, Codex}, {u"run it in pi"_s, Pi}, {u"pi"_s, Pi}, {u"happiness"_s, {}}, {u"api"_s, {}},
    };
    for (const auto &[text, kind] : cases)
        EXPECT_EQ(mentionedIn(text), kind) << text.toStdString();
}

TEST(LiveAgentKind, skipsHelpersAndSiblings)
{
    EXPECT_TRUE(shouldSkipProcess(Grok, u"/h/.opengrok/bin/grok"_s, {}));
    EXPECT_TRUE(shouldSkipProcess(OpenGrok, u"/h/.grok/bin/grok"_s, {}));
    EXPECT_FALSE(shouldSkipProcess(OpenGrok, u"/h/.grok/bin/grok"_s, {u"/h/.opengrok/x"_s}));
    EXPECT_TRUE(shouldSkipProcess(Codex, u"/bin/codex"_s, {u"app-server"_s}));
    EXPECT_FALSE(shouldSkipProcess(Claude, u"/gateway/claude"_s, {}));
}

TEST(LiveAgentKind, opensItsToolWithEveryValueQuoted)
{
    const QString home = u"/home/wren"_s;
    EXPECT_EQ(openCLICommand(Grok, u"~/it's %1"_s, {SessionResumeMode::SessionId, u"a'; rm x"_s}, home),
              uR"(command -v grok >/dev/null && exec grok --cwd '/home/wren/it'\''s %1' --resume 'a'\''; rm x')"
              " || { echo 'grok CLI not found on PATH'; exec $SHELL; }"_s);
    EXPECT_EQ(openCLICommand(Codex, u"/x"_s, {SessionResumeMode::MostRecentForCwd}, home),
              u"command -v codex >/dev/null && exec codex resume --last"
              " || { echo 'codex CLI not found on PATH'; exec $SHELL; }"_s);
    EXPECT_FALSE(openCLICommand(OpenGrok, u"  "_s, {}, home)->contains(u"--cwd"));
    EXPECT_FALSE(openCLICommand(Cursor, u"/x"_s, {}, home));
}
