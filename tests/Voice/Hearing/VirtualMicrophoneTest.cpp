#include "Platform/Linux/Sound/SphinxSpeech.h"
#include "Platform/Storage/Files.h"
#include "Voice/Hearing/AudioCaptureService.h"
#include "Voice/Hearing/DictationPCMWav.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestSoundServer.h"

#include <QElapsedTimer>
#include <QLocalServer>

#include <numeric>

using namespace Qt::StringLiterals;

namespace {

struct VirtualMicrophone : testing::Test
{
    TestSoundServer server;
    TestPlatform platform;
    AudioCaptureService audio{platform};
    bool isReady = false;
    QString interruption;

    void SetUp() override
    {
        if (!qEnvironmentVariableIsSet("SHIELDED"))
            GTEST_SKIP() << "needs the desktop of scripts/shielded";
        server.installIn(platform);
        audio.onCaptureReady = [this] { isReady = true; };
        audio.onInterrupted = [this](const AudioCaptureError &error) { interruption = error.message; };
    }

    bool press(const AudioCaptureService::Options &options = {})
    {
        isReady = false;
        return audio.start(options) && waitUntil([this] { return isReady; });
    }
    /// Empty if there is no recording, as after silence.
    std::vector<float> release()
    {
        const auto recording = wait(audio.stop());
        return recording ? DictationPCMWav::decode(*Files::read(recording->url))->samples : std::vector<float>();
    }
    bool hearsAWord()
    {
        if (!press())
            return false;
        server.say("hello");
        return !release().empty();
    }
    QString refusal()
    {
        const auto started = audio.start({});
        return started ? QString() : started.error().errorDescription();
    }
    bool isMicrophoneGranted() const { return platform.permissions->isGranted(Permission::Microphone); }
};

} // namespace

TEST_F(VirtualMicrophone, whatIsSaidIsRecognizedAndTheMicrophoneClosed)
{
    ASSERT_TRUE(server.start());
    SystemSpeech &speech = platform.use<SphinxSpeech>(platform.systemSpeech);
    QString partial;
    audio.onPartial = [&](const QString &text) { partial = text; };

    ASSERT_TRUE(press({.livePartials = true, .speechLocale = u"de-DE"_s}));
    EXPECT_TRUE(server.isMicrophoneInUse());
    const QString sentence = platform.folders.home + u"/sentence.wav"_s;
    server.run("espeak-ng -v en-us -w " + sentence.toUtf8() + " 'Stop talking and go to sleep.'");
    server.play(sentence);
    EXPECT_TRUE(waitUntil([&] { return !partial.isEmpty(); }));

    EXPECT_FALSE(speech.recognize(release(), u"en-US"_s, {}, {})->isEmpty());

    // The recognized words depend on the sample at which a recording begins, so they are checked on a sound that is
    // always the same.
    const auto same = DictationPCMWav::decode(*Files::read(sentence));
    const QString text =
        *speech.recognize(DictationPCMWav::downsample(same->samples, same->sampleRate, 16000), u"en-US"_s, {}, {});
    EXPECT_TRUE(text.contains("talking"_L1)) << text.toStdString();
    EXPECT_FALSE(speech.canRecognize(u"de-DE"_s));

    ASSERT_TRUE(audio.start({}));
    audio.cancel(); // before the server has made the stream
    ASSERT_TRUE(press());
    audio.cancel();
    EXPECT_TRUE(waitUntil([&] { return !server.isMicrophoneInUse(); }));
}

TEST_F(VirtualMicrophone, anUnpluggedOneKeepsWhatWasHeardAndIsFoundAgain)
{
    ASSERT_TRUE(server.start());
    ASSERT_TRUE(press());
    server.say("hello");
    server.run("pactl unload-module module-remap-source");
    EXPECT_TRUE(waitUntil([&] { return !interruption.isEmpty(); }));
    EXPECT_EQ(interruption, u"The microphone was disconnected"_s);
    EXPECT_FALSE(release().empty());

    EXPECT_TRUE(waitUntil([&] { return !isMicrophoneGranted(); }));
    EXPECT_EQ(refusal(), u"No microphone found"_s) << "what the speakers play is no microphone";

    server.run("pactl load-module module-remap-source source_name=microphone master=mouth.monitor");
    EXPECT_TRUE(waitUntil([&] { return isMicrophoneGranted(); }));
    EXPECT_TRUE(hearsAWord());
}

TEST_F(VirtualMicrophone, theServerMayComeLateAndRestart)
{
    EXPECT_EQ(refusal(), u"No microphone found"_s);
    platform.sounds->play(Sound::Pop);

    ASSERT_TRUE(server.start());
    ASSERT_TRUE(press());
    server.say("hello");
    server.stop();
    EXPECT_TRUE(waitUntil([&] { return !interruption.isEmpty(); }));
    EXPECT_FALSE(release().empty());

    ASSERT_TRUE(server.start());
    EXPECT_TRUE(hearsAWord());
}

TEST_F(VirtualMicrophone, knowsWhetherAnotherProgramRecordsIt)
{
    EXPECT_EQ(wait(platform.microphone->isHeardElsewhere({})), std::nullopt) << "no server";
    ASSERT_TRUE(server.start());
    ASSERT_TRUE(press());
    const auto recordings = [&] { return server.run("pactl list short source-outputs").count('\n'); };
    const struct
    {
        QByteArray recording;
        bool isCall;
    } cases[] = {{"-d speaker.monitor", false},
                 {"-d microphone --rate=25 --channels=1 --property=resample.peaks=true", false}, // a level meter
                 {"-d microphone", true}};
    for (const auto &[recording, isCall] : cases) { // the recorders go on beside each other until the server ends
        const auto before = recordings();
        server.run("parec " + recording + " >/dev/null 2>&1 &");
        ASSERT_TRUE(waitUntil([&] { return recordings() > before; }));
        EXPECT_EQ(wait(platform.microphone->isHeardElsewhere({})), isCall) << recording.data();
    }
}

TEST_F(VirtualMicrophone, aServerThatHangsDoesNotHoldUpThePress)
{
    QLocalServer deaf;
    ASSERT_TRUE(deaf.listen(platform.folders.home + u"/deaf"_s));
    platform.permissions = std::make_unique<DevicePermissions>(platform.use<PulseMicrophone>(
        platform.microphone, std::make_shared<SoundServer>("unix:" + deaf.fullServerName().toUtf8())));
    ASSERT_TRUE(audio.start({})); // this one loads the library
    audio.cancel();

    QElapsedTimer pressed;
    pressed.start();
    ASSERT_TRUE(audio.start({.voiceIsolation = true}));
    const qint64 held = pressed.elapsed();
    EXPECT_TRUE(waitUntil([&] { return !interruption.isEmpty(); }));
    EXPECT_LT(held, pressed.elapsed() - held) << "the wait for an answer comes after the press";
    EXPECT_EQ(wait(audio.stop()).error().message, u"The sound server does not answer"_s);
}

TEST_F(VirtualMicrophone, voiceIsolationTakesNoiseOutAndLeavesTheServerAsItIs)
{
    ASSERT_TRUE(server.start());
    server.run("pactl set-source-volume microphone 37%"); // a fan rather than a storm
    const auto modules = [&] { return server.run("pactl list short modules"); };
    const QByteArray before = modules();
    const auto noise = [&](bool isIsolated) {
        EXPECT_TRUE(press({.voiceIsolation = isIsolated}));
        EXPECT_EQ(modules(), before) << "a filter in the server may crash it";
        server.run("head -c 128000 /dev/urandom | pacat -d mouth --rate=32000 --channels=1");
        const std::vector<float> heard = release();
        const auto power = [](float sum, float sample) { return sum + sample * sample; };
        return std::accumulate(heard.begin() + std::ssize(heard) / 2, heard.end(), 0.f, power);
    };
    EXPECT_LT(noise(true), noise(false) / 10);

    ASSERT_TRUE(press({.voiceIsolation = true}));
    server.say("hello there");
    EXPECT_FALSE(release().empty());
}

TEST_F(VirtualMicrophone, aSignalReachesTheDefaultOutputAndEnds)
{
    ASSERT_TRUE(server.start());
    server.run("pactl set-default-sink mouth");
    ASSERT_TRUE(waitUntil([&] { return server.run("pactl get-default-sink") == "mouth"; }));
    float level = 0;
    audio.onLevel = [&](float heard) { level = std::max(level, heard); };
    ASSERT_TRUE(press());
    for (int tries = 0; tries < 5 && level <= 0.1f; ++tries) { // a busy server may drop all of so short a sound
        platform.sounds->play(Sound::Pop);
        waitUntil([&] { return level > 0.1f; });
    }
    EXPECT_GT(level, 0.1f);
    EXPECT_TRUE(waitUntil([&] { return server.run("pactl list short sink-inputs").isEmpty(); }));
}
