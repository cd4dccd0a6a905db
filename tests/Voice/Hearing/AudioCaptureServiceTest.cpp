#include "Voice/Hearing/AudioCaptureService.h"

#include "Platform/Storage/Files.h"
#include "Voice/Hearing/DictationPCMWav.h"

#include "FakeMicrophone.h"
#include "FakePermissions.h"
#include "FakeSystemSpeech.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct AudioCapture : testing::Test
{
    TestPlatform platform;
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    AudioCaptureService audio{platform};
};

} // namespace

TEST(DictationPCMWav, writesTheCanonicalFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.wav"_s);
    ASSERT_TRUE(DictationPCMWav::write(std::vector<float>{1.5, -1, 0.5}, 16000, path, 1 / 16000.0, -1));
    EXPECT_EQ(Files::read(path)->toHex(),
              "524946462c00000057415645666d74201000000001000100803e0000007d0000020010006461746108000000"
              "0000ff7f01800040");
    EXPECT_FALSE(DictationPCMWav::decode(Files::read(path)->chopped(2)));

    EXPECT_EQ(DictationPCMWav::downsample(std::vector<float>{1, 2, 3}, 48000, 16000), std::vector<float>{1});
    EXPECT_EQ(DictationPCMWav::downsample(std::vector<float>{0, 1}, 8000, 16000), (std::vector<float>{0, 0.5, 1, 1}));
}

TEST_F(AudioCapture, closesAtOnceAndWritesAPrivateFileOf16kHz)
{
    microphone.sampleRate = 48000;
    ASSERT_TRUE(audio.start({}));
    microphone.hearTone(0.5);
    ASSERT_TRUE(audio.start({})) << "changes nothing";
    microphone.hearTone(0.5);

    auto stopping = audio.stop();
    EXPECT_FALSE(microphone.isOpen());
    EXPECT_TRUE(audio.isIdle());
    const auto recording = wait(std::move(stopping));
    ASSERT_TRUE(recording);
    const QString path = recording->url;
    EXPECT_EQ(QFileInfo(path).size(), 44 + 37120);
    EXPECT_EQ(QFile::permissions(path).toInt() & 0x77, 0);
    EXPECT_EQ(wait(audio.stop()).error().errorDescription(), u"Audio engine failed: Not recording"_s);

    const QString model = platform.folders.temporary + u"/tarrowind-model-1"_s;
    ASSERT_TRUE(Files::replace(model, "kept"));
    ASSERT_TRUE(waitUntil([&] { return QFileInfo(model).lastModified() < QDateTime::currentDateTime(); }));
    AudioCaptureService::removeLeftovers(platform.folders.temporary);
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_FALSE(QFile::exists(path));
    EXPECT_TRUE(QFile::exists(model));
}

TEST_F(AudioCapture, refusesShortAndSilentDictationsButNoTalk)
{
    using enum AudioCaptureError::Kind;
    const struct { Clock::Duration held; double seconds; float peak; bool isLost; std::optional<AudioCaptureError::Kind> error; } cases[] = {
        {99ms, 0.09, 0.5f, false, TooShort}, {10ms, 0.1, 0.5f, false, {}},  {200ms, 0.01, 0.5f, false, {}},
        {2s, 2, 0.0039f, false, Silent},     {2s, 1, 0.5f, true, {}},       {2s, 0.01, 0, true, EngineFailed},
    };
    for (const auto &[held, seconds, peak, isLost, error] : cases) {
        ASSERT_TRUE(audio.start({}));
        platform.time().advance(held);
        microphone.hearTone(seconds, peak);
        if (isLost)
            microphone.unplug();
        const auto path = wait(audio.stop());
        EXPECT_EQ(path ? std::nullopt : std::optional(path.error().kind), error) << held.count() << ' ' << seconds;

        ASSERT_TRUE(audio.start({}));
        microphone.hearTone(seconds, peak);
        const auto talk = wait(audio.stopForTalk());
        ASSERT_TRUE(talk);
        EXPECT_DOUBLE_EQ(talk->seconds, seconds);
    }
}

TEST_F(AudioCapture, tellsASoundServerThatHangsFromSilence)
{
    ASSERT_TRUE(audio.start({}));
    platform.time().advance(2s);
    EXPECT_EQ(wait(audio.stop()).error().kind, AudioCaptureError::EngineFailed);

    const struct { double before, after; bool isWhole; } cases[] = {
        // in the last case the sound only came late
        {0, 0, false}, {0.5, 0, false}, {0.5, 0.25, false}, {0.5, 2, true}};
    for (const auto &[before, after, isWhole] : cases) {
        ASSERT_TRUE(audio.start({}));
        microphone.hearTone(before);
        platform.time().advance(2s);
        microphone.hearTone(after);
        const auto talk = wait(audio.stopForTalk());
        ASSERT_TRUE(talk);
        EXPECT_EQ(talk->interruption.isEmpty(), isWhole) << "half an order can mean another one";
    }
}

TEST_F(AudioCapture, saysWhyItCannotStartOrSave)
{
    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    permissions.missing = permissions.undecided = {Permission::Microphone};
    EXPECT_EQ(audio.start({}).error().kind, AudioCaptureError::PermissionPending);
    EXPECT_EQ(permissions.requested, QList{Permission::Microphone});
    permissions.undecided = {};
    EXPECT_EQ(audio.start({}).error().kind, AudioCaptureError::PermissionDenied);
    EXPECT_EQ(microphone.openings, 0);

    permissions.missing = {};
    ASSERT_TRUE(Files::replace(platform.folders.temporary, "a file in the folder's place"));
    ASSERT_TRUE(audio.start({}));
    microphone.hearTone(1);
    EXPECT_EQ(wait(audio.stop()).error().kind, AudioCaptureError::Unwritable);

    ASSERT_TRUE(audio.start({}));
    microphone.hearTone(1, 0.5f);
    EXPECT_TRUE(wait(audio.stopForTalk())->interruption.contains("could not be saved"_L1));
}

TEST_F(AudioCapture, nothingOfAnEndedCaptureReachesTheNext)
{
    auto &speech = platform.use<FakeSystemSpeech>(platform.systemSpeech);
    QStringList told;
    audio.onCaptureReady = [&] { told << u"ready"_s; };
    audio.onLevel = [&](float level) { told << QString::number(level); };
    audio.onPartial = [&](const QString &text) { told << text; };
    audio.onInterrupted = [&](const AudioCaptureError &) { told << u"lost"_s; };

    ASSERT_TRUE(audio.start({.livePartials = true}));
    microphone.hear({0.9f});
    speech.sayPartial(u"stale"_s);
    microphone.unplug();
    audio.cancel();

    platform.time().advance(1030ms);
    ASSERT_TRUE(audio.start({.livePartials = true, .pressedAt = 1}));
    microphone.hear({-0.125});
    microphone.hear({0.5});
    speech.sayPartial(u"fresh"_s);
    QCoreApplication::sendPostedEvents();
    EXPECT_EQ(told.join(u' '), u"ready 0.5 1 fresh"_s);
    EXPECT_NEAR(audio.startupTrace.timings()["firstBufferMs"_L1].toDouble(), 30, 0.01);
    EXPECT_EQ(wait(audio.stopForTalk())->nativeSampleCount, 2);
}
