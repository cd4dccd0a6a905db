#include "Voice/Engines/Whisper/WhisperSTT.h"

#include "Platform/Children/LastingProcess.h"
#include "Voice/Engines/Whisper/WhisperServer.h"

#include "Voice/Engines/EngineSupport.h"

#include <QThread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Hears the size of the sound as text. As a server it fails for a very short one.
static constexpr auto fakeFasterWhisper = R"(import os, sys, types
if "--port" in sys.argv:
    open(os.path.dirname(__file__) + "/servers", "a").write(f"{os.getpid()}\n")
class WhisperModel:
    def __init__(self, name, **options): self.name = name
    def transcribe(self, sound, language, **options):
        size = len((open(sound, "rb") if isinstance(sound, str) else sound).read())
        if size < 44 and "--port" in sys.argv: raise ValueError("too short")
        return [types.SimpleNamespace(text=f" {self.name} {language} {size}")], None
)";

TEST(WhisperSTT, startsOurServerOnceAndFallsBackToASingleRun)
{
    if (!qEnvironmentVariableIsSet("SHIELDED"))
        GTEST_SKIP() << "The servers' ports are fixed.";
    TestPlatform platform;
    platform.bundle.resourceFolder = QCoreApplication::applicationDirPath() + u"/../src"_s;
    const QString &home = platform.folders.home;
    EXPECT_FALSE(WhisperSTT::isAvailable());
    writeFile(home + u"/faster_whisper.py"_s, fakeFasterWhisper);
    const TestVariable modules("PYTHONPATH", home.toUtf8());
    const TestVariable python("BRILLHAVEN_FW_PYTHON", "/usr/bin/python3");
    const TestVariable model("BRILLHAVEN_FW_MODEL", "large");
    const auto sound = WhisperSTT::writeWAV({1.5F, -2.0F, 0.5F}, 16000);
    ASSERT_TRUE(sound);
    EXPECT_EQ(contentOf(*sound).sliced(44).toHex(), "ff7f0180ff3f");

    auto starting = WhisperSTT::ensureFasterWhisperRunning();
    wait(WhisperSTT::ensureFasterWhisperRunning());
    wait(std::move(starting));
    const WhisperServer probe(u"probe"_s, 9899);
    for (const QDeadlineTimer end(1min); !end.hasExpired() && !wait(probe.isHealthy());)
        QThread::msleep(20);
    const auto hear = [&](const QString &path) {
        auto task = WhisperSTT::transcribe(path);
        waitUntil([&] { return platform.time().advance(150ms), task.isReady(); });
        return wait(std::move(task));
    };
    EXPECT_EQ(hear(*sound), u"large en 50"_s);
    EXPECT_EQ(hear(writeFile(home + u"/a\"\n.wav"_s, "short")), u"base en 5"_s);

    const QByteArrayList servers = contentOf(home + u"/servers"_s).trimmed().split('\n');
    EXPECT_EQ(servers.size(), 1);
    for (const QByteArray &id : servers)
        LastingProcess(id.toInt()).kill();
}

TEST(WhisperSTT, usesWhoeverHoldsThePortAndStartsNothingBesideIt)
{
    TestPlatform platform;
    const QString &home = platform.folders.home;
    const TestServer stranger({{.status = "500 Oops", .pieces = {"no"}},
                               {.status = "400 Bad", .pieces = {"Invalid request"}},
                               {.pieces = {R"({"error":"no model","text":"x"})"}},
                               {.pieces = {R"({"text":" Hello.\n"})"}},
                               {.pieces = {" plain\n"}}});
    WhisperServer server(u"whisper.cpp"_s, quint16(stranger.url().port()));
    wait(server.ensureRunning({.program = u"/bin/true"_s, .logFile = home + u"/log"_s}));
    EXPECT_FALSE(QFile::exists(home + u"/log"_s));

    EXPECT_TRUE(wait(server.isHealthy()));
    const QString sound = writeFile(home + u"/a.wav"_s, "sound");
    for (const QString &text : {u""_s, u""_s, u"Hello."_s, u"plain"_s})
        EXPECT_EQ(wait(server.infer(sound)), text);
}
