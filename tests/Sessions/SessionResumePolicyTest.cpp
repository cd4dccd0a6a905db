#include "Sessions/SessionResumePolicy.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;

TEST(SessionResumePolicy, resumesOnlyByANameThatTheAgentKnows)
{
    const QString uuid = u"01a2b323-1752-7091-9ac1-99804c907a41"_s;
    const SessionResumeMode byId{SessionResumeMode::SessionId, uuid}, newest{SessionResumeMode::MostRecentForCwd, {}};
    const struct { QString id; QString file; SessionResumeMode mode; } cases[] = {
        {u"claude:"_s + uuid, {}, byId},
        {u"codex:3039-12345"_s, u"/s/rollout-2026-01-05T09-00-00-%1.jsonl"_s.arg(uuid), byId},
        {u"pi:3039-12345"_s, u"/s/2026-01-05_%1.jsonl"_s.arg(uuid), byId},
        {u"codex:3039-12345"_s, {}, newest},
        {u"opencode:3039-12345"_s, {}, newest},
        {u"claude:short"_s, {}, newest},
        {u"claude:--dangerously-skip-permissions"_s, {}, newest},
        {u"grok:dead-12345678"_s, {}, newest},
        {u"cursor:sub:12345678"_s, {}, {}},
        {u"t3:"_s + uuid, {}, {}},
        {u"herdr:"_s + uuid, {}, {}},
    };
    for (const auto &[id, file, mode] : cases) {
        const AgentSession card{.id = id, .source = id.section(u':', 0, 0), .cwd = u"/code/lantern"_s, .transcriptPath = file};
        EXPECT_TRUE(SessionResumePolicy::modeForReopen(card) == mode) << id.toStdString();
    }
}
