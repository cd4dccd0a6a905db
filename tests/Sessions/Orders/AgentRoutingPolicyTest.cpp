#include "Sessions/Orders/AgentRoutingPolicy.h"

#include "Desktop/MacActionResult.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace AgentRoutingPolicy;
using enum LiveAgentKind;

TEST(AgentRoutingPolicy, knowsAgentsByTheirLongestAlias)
{
    const std::pair<QString, LiveAgentKind> cases[] = {{u"  Claude Code "_s, Claude}, {u"CODEX"_s, Codex}, {u"use the open-code agent"_s, OpenCode},
                                                       {u"opengrok"_s, OpenGrok}, {u"xai"_s, Grok}, {u"anthropic"_s, Claude}};
    for (const auto &[name, kind] : cases)
        EXPECT_EQ(*resolve(name), kind) << name.toStdString();
    for (const QString &name : {u"Other"_s, u"copilot"_s})
        EXPECT_EQ(resolve(name).error().text, name);
    const QString refusal = failedResult(u"open_agent"_s, resolve(u" "_s).error()).toolLine();
    for (const QString &part : {u"FAILED: open_agent — Unknown agent \"(empty)\". Use cursor, claude, codex, "_s,
                                u" recovery=Pass agent=claude|codex|vaviru|pi|opencode"_s, u"|grok|opengrok|cursor. [agent= ok=false reason=unknown]"_s})
        EXPECT_TRUE(refusal.contains(part)) << refusal.toStdString();
}

TEST(AgentRoutingPolicy, theFirstRefusalIsTheAnswer)
{
    const auto yes = [](LiveAgentKind) { return true; };
    const auto no = [](LiveAgentKind) { return false; };
    const struct { LiveAgentKind kind; PreflightEnvironment env; QString answer; } cases[] = {
        {Other, {yes, yes}, u"[agent=other ok=false reason=unknown]"_s},
        {Codex, {no, no, {}, u"apple_foundation"_s, true}, u"No brain cannot run on the sidecar"_s},
        {Grok, {no, no, u"https://API.OpenAI.com"_s}, u"Grok refused: Grok must not use an OpenAI endpoint (https://api.openai.com)"_s},
        {Pi, {no, no}, u"Pi CLI not found. Install Pi agent and ensure `pi` is on PATH. recovery=Install Pi"_s},
        {Codex, {yes, no}, u"Codex has no usable credential. Run `codex login` or add an OpenAI key in Settings → Brain."_s},
        {Grok, {yes, yes, u"https://API.x.ai"_s}, u"grok found present https://API.x.ai true"_s},
        {Vaviru, {yes, no}, u"vaviru found n/a cli true"_s},
        {Cursor, {yes, no}, u"cursor cursor.app n/a desktop true"_s},
    };
    for (const auto &[kind, env, answer] : cases) {
        const auto passed = preflight(kind, env);
        const QString line = passed ? passed->values().join(u' ') : failedResult(u"open_agent"_s, passed.error()).toolLine();
        EXPECT_TRUE(line.contains(answer)) << line.toStdString();
    }
}

TEST(AgentRoutingPolicy, aToolThatHasWorkedNeedsNoSignInThatWeKnow)
{
    const TestPlatform platform;
    const auto hasCredential = PreflightEnvironment::live(false, {}, {}).hasCredential;
    EXPECT_FALSE(hasCredential(Claude));
    {
        const TestVariable key("ANTHROPIC_API_KEY", "sk-ant-a");
        EXPECT_TRUE(hasCredential(Claude)) << "whatever Brillhaven's own brain uses";
    }
    QDir(platform.folders.home).mkpath(u".claude/projects"_s);
    EXPECT_TRUE(hasCredential(Claude));
    EXPECT_FALSE(hasCredential(Codex));
}
