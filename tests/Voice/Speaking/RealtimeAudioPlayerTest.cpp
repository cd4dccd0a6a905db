#include "Voice/Speaking/RealtimeAudioPlayer.h"

#include "Platform/Linux/Sound/FliteVoice.h"

#include "FakeSpeaker.h"
#include "TestPlatform.h"
#include "TestSoundServer.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;

TEST(RealtimeAudioPlayer, isIdleOnlyWhenItsTurnIsClosedAndHeard)
{
    TestPlatform platform;
    auto &speaker = platform.use<FakeSpeaker>(platform.speaker);
    RealtimeAudioPlayer player;
    int idle = 0;
    player.onPlaybackIdle = [&] { ++idle; };

    player.beginPlaybackTurn();
    player.appendPCM16(QByteArray(4799, 'a'));
    EXPECT_EQ(speaker.waiting(), 0);
    player.appendPCM16("bb");
    EXPECT_EQ(speaker.waiting(), 4800);
    speaker.play();
    player.appendPCM16("cc"); // ends inside a sample
    player.endPlaybackTurn();
    EXPECT_TRUE(player.hasPendingPlayback() && idle == 0);
    speaker.play();
    EXPECT_EQ(speaker.heard, QByteArray(4799, 'a') + "bbc");
    EXPECT_TRUE(!player.hasPendingPlayback() && idle == 1 && !player.onPlaybackIdle);

    player.beginPlaybackTurn();
    player.appendPCM16(QByteArray(9000, 'a'));
    player.flush();
    EXPECT_FALSE(player.hasPendingPlayback() || speaker.isPlaying());
}

TEST(RealtimeAudioPlayer, playsThroughARealSoundServerAndNoticesItsEnd)
{
    TestPlatform platform;
    TestSoundServer server;
    ASSERT_TRUE(server.start());
    server.installIn(platform);
    const QByteArray speech = FliteVoice().synthesize(u"It’s done — all tests pass."_s, SystemVoice::Gender::Female);
    const qint64 length = speech.size() * 1000 / Speaker::bytesPerSecond;
    ASSERT_TRUE(length > 1000 && length < 3500) << length;
    EXPECT_EQ(FliteVoice().synthesize(u"Всё готово."_s, SystemVoice::Gender::Female).size(), 0);

    RealtimeAudioPlayer player;
    QString failure;
    float loudest = 0;
    player.onFailure = [&](const QString &sentence) { failure = sentence; };
    player.onAudioLevel = [&](float level) { loudest = std::max(loudest, level); };
    const auto say = [&] {
        player.beginPlaybackTurn();
        player.appendPCM16(speech);
        player.endPlaybackTurn();
    };
    QElapsedTimer time;
    time.start();
    say();
    ASSERT_TRUE(waitUntil([&] { return !player.hasPendingPlayback(); }));
    EXPECT_GT(time.elapsed(), length / 2) << "it is over when it has sounded, not when all is handed over";
    EXPECT_TRUE(failure.isEmpty() && loudest > 0.2) << failure.toStdString() << loudest;
    EXPECT_TRUE(waitUntil([&] { return !server.run("pactl list sink-inputs").contains("Brillhaven"); }));

    loudest = 0;
    say();
    ASSERT_TRUE(waitUntil([&] { return loudest > 0; }));
    server.stop();
    ASSERT_TRUE(waitUntil([&] { return !player.hasPendingPlayback(); }));
    EXPECT_EQ(failure, u"The speaker was disconnected"_s);
    player.stop();
    EXPECT_TRUE(player.start().has_value());
}
