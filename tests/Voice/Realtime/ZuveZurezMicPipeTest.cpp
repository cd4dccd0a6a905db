#include "Voice/Realtime/ZuveZurezMicPipe.h"

#include "ManualClock.h"
#include "Support.h"

#include <QtEndian>

namespace {

struct ZuveZurezMicPipeTest : testing::Test
{
    ManualClock clock;
    QList<QByteArray> chunks;
    QStringList warnings;
    bool isHeard = true;
    ZuveZurezMicPipe pipe{clock};

    ZuveZurezMicPipeTest()
    {
        pipe.onSend = [this](const QByteArray &chunk) {
            chunks << chunk;
            return isHeard;
        };
        pipe.onStatus = [this](const QString &line) { warnings << line; };
    }

    void hear(double rate, const QList<float> &levels)
    {
        chunks.clear();
        pipe.configure({rate, 8, 0.32f});
        for (const float level : levels)
            pipe.enqueue(std::vector<float>(2048, level));
        pipe.reset();
    }
};

} // namespace

TEST_F(ZuveZurezMicPipeTest, carriesWhatResamplingLeavesOver)
{
    const struct { double rate; QList<qsizetype> samples; } cases[] = {
        {48000, {1023, 1024, 1024}}, {24000.5, {2048, 2048, 2048}}, {5000, {6141, 6147, 6144}}};
    for (const auto &[rate, samples] : cases) {
        hear(rate, {0.1f, 0.1f, 0.1f});
        ASSERT_EQ(chunks.size(), 3);
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(chunks[i].size() / 2, samples[i], rate < 8000 ? 3 : 0) << rate;
    }
    pipe.enqueue(std::vector<float>(2048, 0.1f));
    pipe.reset();
    EXPECT_EQ(chunks.size(), 3);
}

TEST_F(ZuveZurezMicPipeTest, movesTheGainBeforeItIsApplied)
{
    const struct { QList<float> levels; int last; } cases[] = {
        {{0.1f}, 12713}, {{1}, 32767}, {{-1}, -32767}, {{0.002f}, 230}, {QList<float>(20, 0.002f), 65}};
    for (const auto &[levels, last] : cases) {
        hear(24000, levels);
        EXPECT_EQ(qFromLittleEndian<qint16>(chunks.last().constData()), last);
    }
}

TEST_F(ZuveZurezMicPipeTest, warnsOnceOfASilentMicrophone)
{
    // On the pipe's thread, which alone reads the clock here.
    pipe.onLevel = [this](float) { clock.advance(std::chrono::seconds(3)); };
    hear(24000, QList<float>(40, 0));
    hear(24000, QList<float>(5, 0.1f) + QList<float>(50, 0)); // a pause, without the noise that some devices suppress
    isHeard = false; // silence is right while the key is up
    hear(24000, QList<float>(50, 0));
    EXPECT_EQ(warnings.size(), 0);
    isHeard = true;
    hear(24000, QList<float>(50, 0));
    EXPECT_EQ(warnings.size(), 1);
}
