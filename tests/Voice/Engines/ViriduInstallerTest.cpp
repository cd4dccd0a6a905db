#include "Voice/Engines/Viridu/ViriduRuntime.h"
#include "Voice/Engines/Viridu/ViriduService.h"

#include "Voice/Engines/EngineSupport.h"


using namespace Qt::StringLiterals;

static QString hear(const QString &path)
{
    return said(ViriduService::shared().transcribe(path, DictationMode::Transcribe, u"en"_s));
}

TEST(ViriduInstaller, onePressMakesTheRealEngineHear)
{
    TestPlatform platform;
    platform.folders.data += u"/a b'ü"_s;
    ToneModel tones(platform);
    const QString greeting = tones.say(u"hello world"_s);
    EXPECT_EQ(hear(greeting), u"!Download Viridu 2 in Settings → Type."_s);

    int attempts = 0;
    QObject::connect(&ViriduInstaller::shared(), &ViriduInstaller::afterInstall, [&] { ++attempts; });
    ViriduInstaller::shared().install();
    ASSERT_TRUE(ToneModel::install()) << contentOf(ViriduRuntime::installLog()).toStdString();
    EXPECT_EQ(attempts, 1);

    EXPECT_EQ(hear(greeting), u"hello world"_s);
    EXPECT_EQ(hear(tones.say(u"- -"_s)), u"!Viridu 2 produced no text"_s);
    EXPECT_TRUE(hear(writeFile(tones.folder + u"/torn.wav"_s, "RIFF")).startsWith(u"!The recording"_s));
    const QString overHalfAMinute = u"open the settings "_s.repeated(30).trimmed();
    EXPECT_EQ(hear(tones.say(overHalfAMinute)), overHalfAMinute);

    const ViriduInstaller atNextLaunch;
    EXPECT_TRUE(waitUntil([&] { return atNextLaunch.state() == ViriduInstaller::State::Ready; }));
}

TEST(ViriduInstaller, offersToRepairADamagedModel)
{
    TestPlatform platform;
    ToneModel tones(platform);
    ASSERT_TRUE(ToneModel::install());
    const QString greeting = tones.say(u"hello world"_s);
    writeFile(ViriduRuntime::root() + u"/models/speech/FermionResearch__Viridu-2/model_viridu2_c4c_int6/model.fermion"_s, "torn");

    EXPECT_EQ(hear(greeting), u"!Viridu 2 is damaged. Download it again in Settings → Type."_s);
    EXPECT_EQ(ViriduInstaller::shared().state(), ViriduInstaller::State::Failed);
    EXPECT_FALSE(ViriduRuntime::isAvailable());
    ASSERT_TRUE(ToneModel::install());
    EXPECT_EQ(hear(greeting), u"hello world"_s);
}

TEST(ViriduInstaller, onlyAnEngineThatNeverStartsIsInstalledAnew)
{
    for (const int failures : {3, 4}) {
        TestPlatform platform;
        ToneModel tones(platform);
        ASSERT_TRUE(ToneModel::install());
        const QString greeting = tones.say(u"hello world"_s);
        const QString library = ViriduRuntime::root() + u"/venv/lib/libsherpa-onnx-c-api.so"_s;
        ASSERT_TRUE(QFile::rename(library, library + u".away"_s));
        for (int start = 1; start <= failures; ++start) {
            const QString reason = start < 4 ? u"!Viridu 2 stopped. Try again."_s
                                             : u"!Viridu 2 is damaged. Download it again in Settings → Type."_s;
            EXPECT_EQ(hear(greeting), reason);
        }
        EXPECT_EQ(ViriduRuntime::isAvailable(), failures < 4);
        ASSERT_TRUE(QFile::rename(library + u".away"_s, library));
        EXPECT_TRUE(failures < 4 || ToneModel::install());
        EXPECT_EQ(hear(greeting), u"hello world"_s);
    }
}

TEST(ViriduInstaller, aBadDownloadInstallsNothingAndTheNextTryWorks)
{
    TestPlatform platform;
    const ToneModel tones(platform);
    const QString listFile = tones.folder + u"/model.list"_s;
    const QByteArray list = contentOf(listFile);
    const TestServer cutOff({{.pieces = {"BZh9"}, .end = TestAnswer::Broken}});
    const QByteArray wrongDigest(64, '0');
    const QByteArray ofNothing = "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855";

    const std::pair<QByteArray, const char *> cases[] = {
        {wrongDigest + " tokens.txt " + cutOff.url().toEncoded() + "m.tar.bz2\n", "The download did not come to its end."},
        {wrongDigest + list.sliced(64), "decoder.int8.onnx has the wrong checksum."},
        {list + ofNothing + " encoder.int8.onnx file:///dev/null\n", "The model does not load."},
    };
    for (const auto &[badList, lastLine] : cases) {
        writeFile(listFile, badList);
        EXPECT_FALSE(ToneModel::install());
        EXPECT_EQ(ViriduInstaller::shared().statusLine(),
                  u"Installation failed. Open the setup log for details, then retry."_s);
        EXPECT_EQ(contentOf(ViriduRuntime::installLog()).trimmed().split('\n').last(), lastLine);
        EXPECT_FALSE(ViriduRuntime::isAvailable());
        EXPECT_FALSE(QFile::exists(ViriduRuntime::root() + u"/download"_s));
    }

    writeFile(listFile, list);
    QFile::remove(ViriduRuntime::installLog());
    QFile::link(u"/dev/full"_s, ViriduRuntime::installLog());
    EXPECT_FALSE(ToneModel::install());
    EXPECT_TRUE(ViriduInstaller::shared().statusLine().endsWith(u"No space left on device."_s));

    QFile::remove(ViriduRuntime::installLog());
    EXPECT_TRUE(ToneModel::install());
}
