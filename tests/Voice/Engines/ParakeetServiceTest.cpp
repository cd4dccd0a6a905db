#include "Voice/Engines/Parakeet/ParakeetService.h"

#include "Voice/Engines/Parakeet/ParakeetInstaller.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Parakeet/ParakeetSTT.h"

#include "Voice/Engines/EngineSupport.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using enum ParakeetModel;

TEST(ParakeetService, hearsAfterItsSetupScriptAndFromAHubFolder)
{
    TestPlatform platform;
    platform.folders.home += u"/dev2"_s;
    ToneModel tones(platform);
    auto &service = ParakeetService::shared();
    EXPECT_EQ(wait(service.ensureReady(Tdt06bV3)).status, u"Parakeet isn’t installed. Download it in Settings → Type."_s);

    const TestVariable cache("HF_HOME");
    const auto usedAfter = [installer = &ParakeetInstaller::shared()](const QString &version) {
        installer->install(version);
        waitUntil([installer] { return installer->state() != ParakeetInstaller::State::Installing; });
        return installer->state() == ParakeetInstaller::State::Ready ? installer->used() : installer->statusLine();
    };
    EXPECT_EQ(usedAfter(u"v2"_s), u"v2"_s);
    EXPECT_EQ(usedAfter(u"v3"_s), u"v3"_s);
    EXPECT_EQ(ParakeetRuntime::usableModel(Tdt06bV2), Tdt06bV3) << "the one that was installed last, for dictation too";
    ASSERT_TRUE(QDir(ParakeetRuntime::modelDir(Tdt06bV2)).removeRecursively());
    const QString question = tones.say(u"what time is it"_s);
    EXPECT_EQ(wait(ParakeetSTT::transcribe(question)), u"what time is it"_s);

    const QString snapshots =
        platform.folders.home + u"/models/huggingface/hub/models--csukuangfj--parakeet-tdt-0.6b-v3-onnx/snapshots"_s;
    QDir().mkpath(snapshots);
    ASSERT_TRUE(QDir().rename(ParakeetRuntime::modelDir(Tdt06bV3), snapshots + u"/1"_s));
    platform.time().advance(300s);
    EXPECT_EQ(wait(service.ensureReady(Tdt06bV3)),
              ModelReadyStatus(true, u"Parakeet TDT 0.6B v3 (Multilingual) installed — loads on use"_s));
    EXPECT_EQ(said(service.transcribe(question, Tdt06bV3, DictationMode::Transcribe)), u"what time is it"_s);
    EXPECT_EQ(said(service.transcribe(question, Tdt06bV2, DictationMode::Transcribe)),
              u"!Parakeet model missing. Download it in Settings → Type."_s);
}

TEST(ParakeetService, leavesNoConvertedRecordingAndBearsANoisyConverter)
{
    TestPlatform platform;
    const QString &home = platform.folders.home;
    const TestVariable path("PATH", home.toUtf8() + ":/usr/bin:/bin");
    writeProgram(home + u"/ffmpeg"_s, R"(head -c 300000 /dev/zero >&2; cat "$6" >"${13}")");
    const QString worker = writeProgram(home + u"/worker"_s, R"(echo '{"ok":true,"event":"ready"}'
        while read -r line; do name=${line##*/}; echo "{\"ok\":true,\"text\":\"${name%%-*}\"}"; done)");
    ParakeetService service({.launchOverride = STTWorkerLaunch{worker}});

    const QString note = writeFile(home + u"/note-1.m4a"_s, "sound");
    EXPECT_EQ(said(service.transcribe(note, Tdt06bV2, DictationMode::Transcribe)), u"tarrowind"_s);
    EXPECT_EQ(said(service.transcribe(u"/unreadable-1.m4a"_s, Tdt06bV2, DictationMode::Transcribe)), u"unreadable"_s);
    EXPECT_TRUE(QDir(platform.folders.temporary).isEmpty());
    EXPECT_TRUE(QFile::exists(note));
}
