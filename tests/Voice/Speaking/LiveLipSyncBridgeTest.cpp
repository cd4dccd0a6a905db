#include "Voice/Speaking/Lips/LiveLipSyncBridge.h"

#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(LiveLipSyncBridge, stepsThroughTheShapesOfTheTextUntilItIsCleared)
{
    using enum LiveLipSyncBridge::Shape;
    TestPlatform platform;
    LiveLipSyncBridge bridge;
    QStringList told;
    QObject::connect(&bridge, &LiveLipSyncBridge::speechVisemesPushed, [&](const QString &text) { told << text; });

    bridge.prepareSpeech(u" Hi. "_s, 1);
    bridge.beginPlayback(1);
    for (const auto &[time, shape] : {std::pair{149ms, Rest}, {1ms, Aa}, {243ms, Aa}, {1ms, Ih}, {511ms, Ih}, {1ms, Rest}}) {
        platform.time().advance(time);
        EXPECT_EQ(bridge.shape(), shape) << time.count();
    }
    bridge.beginPlayback(0);
    bridge.beginSpeech(u"Never"_s);
    bridge.clear();
    platform.time().advance(1s);
    EXPECT_EQ(told, QStringList(u"Hi."_s));

    const auto keys = LiveLipSyncBridge::buildKeys(u"e\u0301M"_s, 1);
    ASSERT_EQ(keys.size(), 3);
    EXPECT_TRUE(keys[0].shape == Ee && keys[1].shape == Ou && qFuzzyCompare(keys[1].t, 0.5));
}

TEST(LiveLipSyncBridge, theJawOpensQuicklyAndShutsInTheEnd)
{
    LiveLipSyncBridge bridge;
    bridge.pushAudioLevel(1);
    EXPECT_NEAR(bridge.jaw(), 0.797, 0.001);
    for (int i = 0; i < 16; ++i)
        bridge.pushAudioLevel(0);
    EXPECT_GT(bridge.jaw(), 0);
    bridge.pushAudioLevel(0);
    EXPECT_EQ(bridge.jaw(), 0);
}

TEST(SpeechLevelsStore, leavesOutSmallChangesExceptToAndFromSilence)
{
    SpeechLevelsStore store;
    for (const auto &[given, kept] : {std::pair{0.01f, 0.01f}, {-1, 0}, {0.49f, 0.49f}, {0.5f, 0.49f}, {1.7f, 1}}) {
        store.setLipSync(given);
        EXPECT_EQ(store.lipSyncLevel(), kept);
    }
}
