#include "Sessions/LiveAgentKind.h"

#include "Support.h"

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
    EXPECT_EQ(vagueAgentTokens().size(), 26);
}

TEST(LiveAgentKind, isFoundInWhatTheUserSays)
{
    const struct { QString text; std::optional<LiveAgentKind> kind; } cases[] = {
        {u"ask Codex in opencode"_s, Codex}, {u"switch to open code"_s, OpenCode}, {u"open grok"_s, Grok},
        {u"start opengrok"_s, OpenGrok}, {u"run it in pi"_s, Pi}, {u"pi"_s, Pi}, {u"happiness"_s, {}}, {u"api"_s, {}},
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
