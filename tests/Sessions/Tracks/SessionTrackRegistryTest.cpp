#include "Sessions/Tracks/SessionTrackRegistry.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum SessionTrackRegistry::TrackStatus;

struct SessionTrackRegistryTest : testing::Test
{
    TestPlatform platform;
    SessionTrackRegistry tracks;

    SessionTrackRegistry::Track handOver(const QString &task, const std::optional<QString> &session = u"claude:a"_s)
    {
        return tracks.registerHandoff({.label = u"Desktop-lantern · main"_s, .source = u"claude"_s, .linkedSessionId = session, .task = task});
    }
};

TEST_F(SessionTrackRegistryTest, aSessionKeepsItsCodeUntilItsWorkHasEnded)
{
    EXPECT_EQ(handOver(u"one"_s).code(), u"BH-0001"_s);
    tracks.mark(u"bh:0001"_s, Waiting);
    EXPECT_EQ(SessionTrackRegistry::speakLine(*tracks.track(u"bh-0001"_s), u"Waiting on"_s), u"Waiting on lantern (needs you)"_s);
    const auto again = handOver(u"two"_s);
    EXPECT_EQ(again.code(), u"BH-0001"_s);
    EXPECT_EQ(again.status(), Running);

    tracks.mark(again.id, Error);
    EXPECT_EQ(handOver(u"three"_s).code(), u"BH-0002"_s);
    EXPECT_EQ(tracks.track(u"claude:a"_s)->task, u"three"_s);

    handOver(u"for nobody"_s, std::nullopt);
    const std::pair<QString, QString> expansions[] = {{u" bh-0001 "_s, u"claude:a"_s}, {u"bh:0002"_s, u"claude:a"_s},
                                                      {u"BH-0003"_s, u"Desktop-lantern · main"_s}, {u"0001"_s, u"0001"_s},
                                                      {u"BH-FFFF"_s, u"BH-FFFF"_s}};
    for (const auto &[query, expanded] : expansions)
        EXPECT_EQ(tracks.expandQuery(query), expanded);
}

TEST_F(SessionTrackRegistryTest, followsAgentsAtWorkAndForgetsThemLater)
{
    const auto working = SessionAgentStatus::Running;
    tracks.syncDiscovered({{.id = u"codex:b"_s, .source = u"codex"_s, .projectName = u"harbor"_s, .status = working},
                           {.id = u"vessa:run"_s, .source = u"vessa"_s, .status = working},
                           {.id = u"claude:resting"_s, .source = u"claude"_s}});
    EXPECT_EQ(tracks.track(u"codex:b"_s)->code(), u"BH-0001"_s);
    EXPECT_EQ(tracks.contextBlock(), QString()) << "the prompt has the session's card";

    handOver(u"fix it\n\n(Brillhaven #0a1b2c)"_s);
    tracks.syncDiscovered({});
    EXPECT_EQ(tracks.track(u"codex:b"_s)->status(), Idle);
    EXPECT_EQ(tracks.track(u"claude:a"_s)->status(), Running) << "its card may not show the order yet";
    platform.time().advance(21min);
    tracks.syncDiscovered({});
    EXPECT_EQ(tracks.contextBlock().section(u'\n', 1), u"  - BH-0002 claude · Desktop-lantern · main (idle): fix it"_s);
    tracks.mark(u"BH-0002"_s, Waiting);
    handOver(u"test it"_s);
    platform.time().advance(31s);
    tracks.syncDiscovered({{.id = u"claude:a"_s, .source = u"claude"_s, .status = working}});
    EXPECT_EQ(tracks.track(u"BH-0003"_s)->status(), Running);
    EXPECT_EQ(tracks.track(u"BH-0002"_s)->status(), Idle) << "it neither runs nor waits: its agent works at the next";
    platform.time().advance(6h);
    tracks.syncDiscovered({});
    EXPECT_EQ(tracks.contextBlock(), QString());
}

TEST_F(SessionTrackRegistryTest, tellsABrainWhatTheUserHears)
{
    const auto track = handOver(u"fix %1"_s);
    const QString lastWord = SessionTrackRegistry::sentLine(track, u"Claude window"_s);
    EXPECT_EQ(lastWord, u"Sent that to Claude window on lantern."_s);
    const QString done = SessionTrackRegistry::narrateDelegation(track, u"Claude window"_s, lastWord, u"Typed %2"_s);
    EXPECT_TRUE(done.startsWith(u"DELEGATION_COMPLETE\nHOST_SPEAK_FINAL: Sent that to Claude window on lantern.\nSPEAK_NOW"))
        << done.toStdString();
    EXPECT_TRUE(done.endsWith(u"TRACK BH-0001\nkind=live_paste status=running source=claude\ntask=fix %1\nlinked=claude:a\n"
                              "spoken_project=lantern\nspoken_channel=Claude window\n\nResult:\nTyped %2")) << done.toStdString();
}
