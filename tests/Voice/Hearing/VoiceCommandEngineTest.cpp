#include "Voice/Hearing/VoiceCommandEngine.h"

#include "FakeMicrophone.h"
#include "FakePermissions.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct VoiceCommand : testing::Test
{
    TestPlatform platform;
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    VoiceCommandEngine engine{platform, [] {}};
    QStringList told;

    VoiceCommand()
    {
        engine.onError = [this](const QString &message) { told << message; };
        engine.onMicLevel = [this](float level) { told << QString::number(level, 'f', 2); };
    }
};

} // namespace

TEST_F(VoiceCommand, exportsWhatIsLongEnoughEvenIfTheMicrophoneIsLost)
{
    engine.beginPushToTalk();
    microphone.hear(std::vector<float>(2400));
    EXPECT_FALSE(wait(engine.releaseListening()));
    EXPECT_FALSE(microphone.isOpen());

    engine.beginPushToTalk();
    microphone.hear(std::vector<float>(2401));
    microphone.unplug();
    QCoreApplication::sendPostedEvents();
    EXPECT_EQ(told.last(), u"The microphone was disconnected"_s);
    const auto path = wait(engine.releaseListening());
    ASSERT_TRUE(path);
    EXPECT_EQ(QFileInfo(*path).size(), 44 + 2 * 2401);
    engine.clearRecording();
    EXPECT_TRUE(waitUntil([&] { return !QFile::exists(*path); }));
}

TEST_F(VoiceCommand, aLateAnswerOpensNoMicrophone)
{
    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    permissions.missing = permissions.undecided = {Permission::Microphone};
    engine.beginPushToTalk();
    permissions.answered();
    EXPECT_EQ(told, QStringList{u"Microphone access denied"_s});

    engine.beginPushToTalk();
    EXPECT_FALSE(wait(engine.releaseListening()));
    permissions.missing = {};
    permissions.answered();
    EXPECT_EQ(microphone.openings, 0);
}

TEST_F(VoiceCommand, throttlesOnlyLoudLevels)
{
    engine.beginPushToTalk();
    for (const float sample : {0.05f, 0.06f, 0.001f, 0.5f, 0.5f}) {
        microphone.hear({sample});
        QCoreApplication::sendPostedEvents();
        platform.time().advance(20ms);
    }
    microphone.hear({0.5f});
    engine.stopCapture();
    QCoreApplication::sendPostedEvents();
    EXPECT_EQ(told.join(u' '), u"0.70 0.01 1.00 0.00"_s);
}
