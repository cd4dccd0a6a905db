#include "Voice/Enrollment/VoiceEnrollmentService.h"

#include "Platform/Storage/Files.h"

#include "BackgroundWork.h"
#include "FakeMicrophone.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QCoro::Task<std::optional<QString>> answer(std::optional<QString> heard)
{
    co_return heard;
}

struct VoiceEnrollment : testing::Test
{
    ~VoiceEnrollment() override { finishBackgroundWork(service); }

    Result<VoiceSample, EnrollmentError> read(const QString &prompt, const std::optional<QString> &heard, float peak = 0.5)
    {
        EXPECT_FALSE(service.startSample());
        microphone.hearTone(1, peak);
        platform.time().advance(1s);
        return wait(service.finishSample(prompt, [heard](auto, auto) { return answer(heard); }));
    }
    qsizetype recordings() const { return QDir(root + "/samples"_L1).entryList(QDir::Files).size(); }

    TestPlatform platform;
    FakeMicrophone &microphone = platform.use<FakeMicrophone>(platform.microphone);
    VoiceEnrollmentService service;
    const QString root = platform.folders.data + "/Brillhaven/voice-profile"_L1;
};

TEST_F(VoiceEnrollment, keepsOneSampleForEachPhraseAndDeletesEveryRecording)
{
    EXPECT_EQ(read(u"Take a quick note"_s, u" take a quick boat\n"_s)->transcript, u"take a quick boat"_s);
    EXPECT_EQ(read(u"Open Brillhaven"_s, u" "_s)->transcript, u"Open Brillhaven"_s);
    EXPECT_FALSE(service.lastError());
    EXPECT_EQ(read(u"take a quick note"_s, {})->transcript, u"take a quick note"_s);
    EXPECT_EQ(service.lastError(), u"Could not transcribe — using the phrase text"_s);
    EXPECT_FALSE(read(u"Hey Ilvane"_s, u"hey"_s, 0)) << "silence";

    VoiceEnrollmentService next;
    next.load();
    finishBackgroundWork(next);
    EXPECT_EQ(next.remainingPhrases(), (QStringList{u"Hey Ilvane"_s, u"What's on my calendar"_s, u"Push to type please"_s}));
    EXPECT_EQ(next.profile().samples.size(), 2);
    EXPECT_EQ(recordings(), 3);

    EXPECT_TRUE(wait(service.deleteAll()));
    EXPECT_EQ(recordings(), 0);
    EXPECT_TRUE(service.profile().samples.isEmpty());
}

TEST_F(VoiceEnrollment, keepsADamagedProfileAside)
{
    ASSERT_TRUE(Files::replace(root + "/profile.json"_L1, "{\"samples\":["));
    ASSERT_TRUE(read(u"Open Brillhaven"_s, {}));
    QList<QByteArray> contents;
    for (const QFileInfo &file : QDir(root).entryInfoList(QDir::Files))
        contents << *Files::read(file.filePath());
    EXPECT_TRUE(contents.contains("{\"samples\":["));
}

TEST_F(VoiceEnrollment, deletesNothingElsewhereAndAdmitsWhatStays)
{
    const QString stuck = root + u'/' + read(u"Open Brillhaven"_s, {})->relativeAudioPath;
    ASSERT_TRUE(QFile::remove(stuck) && QDir().mkpath(stuck + "/inside"_L1)); // not even root removes this as a file
    const QString other = read(u"Take a quick note"_s, {})->relativeAudioPath;
    const QString foreign = root + "/../foreign.wav"_L1, file = root + "/profile.json"_L1;
    ASSERT_TRUE(Files::replace(foreign, "x"));
    ASSERT_TRUE(Files::replace(file, Files::read(file)->replace(other.toUtf8(), "../foreign.wav")));

    EXPECT_FALSE(wait(service.deleteAll()));
    ASSERT_EQ(service.profile().samples.size(), 1);
    EXPECT_EQ(service.profile().samples.first().prompt, u"Open Brillhaven"_s);
    EXPECT_TRUE(QFile::exists(foreign));
}
