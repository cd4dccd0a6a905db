#include "Dictation/AppleSpeechService.h"

#include "Voice/Engines/DictationMode.h"
#include "Voice/Engines/ModelReadyStatus.h"
#include "Voice/Hearing/DictationPCMWav.h"

#include "FakePermissions.h"
#include "FakeSystemSpeech.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct AppleSpeech : testing::Test
{
    TestPlatform platform;
    const QString path = platform.folders.temporary + u"/said.wav"_s;

    void SetUp() override { ASSERT_TRUE(DictationPCMWav::write(std::vector<float>(40 * 100), 100, path, 0, 0)); }

    static QString outcome(QCoro::Task<Result<QString, AppleSpeechError>> task)
    {
        const auto text = wait(std::move(task));
        return text ? *text : text.error().errorDescription();
    }
    QString transcribe(const QString &language, DictationMode mode = DictationMode::Transcribe) const
    {
        return outcome(AppleSpeechService::transcribe(path, language, mode, {}));
    }
    static QString status(const QString &language) { return wait(AppleSpeechService::ensureReady(language)).status; }
};

struct EndlessSpeech : FakeSystemSpeech
{
    std::atomic<bool> hasBegun = false;
    std::stop_token stop;

    Result<QString, Failure> recognize(std::span<const float>, const QString &, const QStringList &, std::stop_token given) override
    {
        stop = given;
        for (hasBegun = true; !given.stop_requested();)
            QThread::msleep(1);
        return Failure{};
    }
};

} // namespace

TEST_F(AppleSpeech, fallsBackToTheSystemsLocaleAndSaysWhatIsMissing)
{
    auto &speech = platform.use<FakeSystemSpeech>(platform.systemSpeech);
    EXPECT_EQ(transcribe(u"auto"_s), u"No speech detected"_s);
    speech.text = u" hello\n"_s;
    EXPECT_EQ(status(u"en_GB"_s), u"System Speech ready (en-US)"_s);
    EXPECT_EQ(status(u"de"_s), u"System Speech ready (system locale)"_s);
    EXPECT_EQ(transcribe(u"de"_s), u"hello"_s);
    EXPECT_EQ(transcribe(u"en"_s, DictationMode::Translate), u"System Speech can't translate."_s);

    speech.systemLocale = u"de-DE"_s;
    EXPECT_EQ(status(u"de"_s), u"System Speech unavailable"_s);
    EXPECT_EQ(transcribe(u"de"_s), u"System Speech recognizer unavailable for this language"_s);

    auto &permissions = platform.use<FakePermissions>(platform.permissions);
    permissions.missing = {Permission::SpeechRecognition};
    EXPECT_EQ(status(u"en"_s), u"Speech Recognition permission denied"_s);
    permissions.undecided = permissions.missing;
    auto asking = AppleSpeechService::transcribe(path, u"en"_s, DictationMode::Transcribe, {});
    permissions.missing = permissions.undecided = {};
    permissions.answered();
    EXPECT_EQ(outcome(std::move(asking)), u"hello"_s);
}

TEST_F(AppleSpeech, aLongerRecordingGetsMoreTime)
{
    auto &speech = platform.use<EndlessSpeech>(platform.systemSpeech);
    auto task = AppleSpeechService::transcribe(path, u"en"_s, DictationMode::Transcribe, {});
    ASSERT_TRUE(waitUntil([&] { return speech.hasBegun.load(); }));
    platform.time().advance(109s);
    EXPECT_FALSE(speech.stop.stop_requested());
    platform.time().advance(1s);
    EXPECT_EQ(outcome(std::move(task)), u"System Speech timed out"_s);
}
