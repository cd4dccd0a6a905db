#include "Sessions/Orders/AgentPrompt.h"

#include "Platform/Facilities/Terminals.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using enum LiveAgentKind;

/// As drawn by the tools themselves. "▮" stands for the cursor.
static TerminalScreen screen(const QString &drawn)
{
    TerminalScreen found{drawn.split(u'\n')};
    for (int row = 0; row < found.rows.size(); ++row) {
        if (const qsizetype column = found.rows[row].indexOf(u'▮'); column >= 0) {
            found.cursorRow = row;
            found.cursorColumn = int(column);
            found.rows[row].remove(column, 1);
        }
    }
    return found;
}

TEST(AgentPrompt, isEmptyOnlyWhereAnOrderWouldBecomeAPrompt)
{
    const QString order = u"Task: #0a1b2c Fix the “flaky” test."_s;
    const struct { LiveAgentKind kind; QString drawn, seen; } cases[] = {
        {Claude, u"● Done.\n──────────\n❯ ▮\n──────────\n  ⏵⏵ auto mode on"_s, u"empty"_s},
        {Claude, u"──────────\n❯ fix the▮\n──────────"_s, u"draft"_s},
        {Claude, u"────── quince ─\n❯ ▮\n──────────"_s, u"empty"_s},
        {Claude, u"──────────\n! ▮\n──────────\n  ! for shell mode"_s, u"away"_s},
        {Claude, u"──────────\n❯ [Pasted text #1]▮\n──────────"_s, u"order"_s},
        {Claude, u"──────────\n❯ [Pasted text #1] [Pasted text #2]▮\n──────────"_s, u"draft"_s},
        {Claude, u"──────────\n❯ [Pasted text #1 +9 lines] but not▮\n──────────"_s, u"draft"_s},
        {Claude, u"▔▔▔▔▔▔▔▔▔▔\n  Select model\n▮ ❯ 1. Default ✔\n    2. Opus"_s, u"away"_s},
        {Claude, u"──────────\n▮  Showing detailed transcript · ctrl+o to toggle"_s, u"away"_s},
        {Codex, u"──────────\n› ▮\n──────────\n  ? for shortcuts"_s, u"empty"_s},
        {Codex, u"› say hello\n\n• Done.\n\n› ▮\n\n  GPT-6-Sol default"_s, u"empty"_s},
        {Codex, u"› say hello\n\n• Done.\n\n› my draft▮\n\n  GPT-6-Sol default"_s, u"draft"_s},
        {Codex, u"──────────\n› What is it\n▮\n──────────"_s, u"draft"_s},
        {Codex, u"  ▔▔\n  Update Model Permissions\n› 1. Ask for approval (current)▮\n  3. Full Access"_s, u"away"_s},
        {Codex, u"──────────\n›\n──────────\n  reverse-i-search: ▮"_s, u"away"_s},
        {Codex, u"──────────\n› Task: #0a1b2c Fix the\n  \"flaky\" test.▮\n──────────"_s, u"order"_s},
        {Pi, u"──────────\n▮\n──────────\n~/lantern (main)"_s, u"empty"_s},
        {Pi, u"── ⠴ Retrying (2/3) in 2s... ──\n▮\n──────────"_s, u"empty"_s},
        {Pi, u"──────────\n!▮\n──────────"_s, u"away"_s},
        {Pi, u"──────────\n[paste #1 1955 chars]▮\n──────────"_s, u"order"_s},
        {Pi, u"──────────\nOnly showing models\n> ▮\n→ ✓ stand-in\n──────────"_s, u"draft"_s},
        {OpenCode, u"  ┃\n  ┃  ▮\n  ┃\n  ┃  Build · opus\n  ╹▀▀▀▀"_s, u"empty"_s},
        {OpenCode, u"  ┃\n  ┃  ▮Ask anything… \"Fix broken tests\"\n  ┃\n  ┃  Build · opus\n  ╹▀▀▀▀"_s, u"empty"_s},
        {OpenCode, u"  ┃\n  ┃  ▮Run a command… \"pwd\"\n  ┃\n  ┃  Shell\n  ╹▀▀▀▀"_s, u"away"_s},
        {OpenCode, u"  ┃ /test   Run the tests   ┃\n  ┃\n  ┃  test.▮\n  ┃\n  ┃  Build · opus\n  ╹▀▀▀▀"_s, u"order"_s},
        {OpenCode, u"        Select model    esc\n        ▮Search\n  ┃     opus\n  ╹▀▀▀▀"_s, u"away"_s},
        {Claude, u"▮"_s, u"unknown"_s},
        {Grok, u"──────────\n▮\n──────────"_s, u"unknown"_s},
    };
    for (const auto &[kind, drawn, seen] : cases) {
        const auto prompt = AgentPrompt::on(screen(drawn), kind);
        const QString found = !prompt ? u"unknown"_s
            : prompt->isEmpty()       ? u"empty"_s
            : prompt->holds(order)    ? u"order"_s
            : prompt->text            ? u"draft"_s
                                      : u"away"_s;
        EXPECT_EQ(found, seen) << drawn.toStdString();
    }
}

TEST(AgentPrompt, onlyOneDraftOfClaudeCodeCanBePutAside)
{
    const QString box = u"%1\n──────────\n❯ %2▮\n──────────"_s;
    EXPECT_TRUE(AgentPrompt::on(screen(box.arg(u"draft restored"_s, u"fix the"_s)), Claude)->canPutAside);
    EXPECT_FALSE(AgentPrompt::on(screen(box.arg(u"draft stashed"_s, u"fix the"_s)), Claude)->canPutAside);
    EXPECT_FALSE(AgentPrompt::on(screen(box.arg(QString(), QString())), Claude)->canPutAside);
}
