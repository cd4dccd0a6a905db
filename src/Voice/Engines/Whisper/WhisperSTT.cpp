/*
 * Gets the text of a recording from four backends, tried in turn until one gives any. `transcribe`
 * first lets `waitUntilHealthy` start the servers and probe them, then walks through `backends`. A
 * backend answers with an empty string when it fails, and that sends the loop on to the next. Both
 * servers live in one shared `Servers`, whose `life` token is asked after waits, before the
 * servers are touched again.
 */
#include "Voice/Engines/Whisper/WhisperSTT.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Engines/Whisper/WhisperServer.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr auto probePause = 150ms;

// Prints one JSON object, with "text", or with "error" if the import fails.
static constexpr auto fasterWhisperOnce = R"(import sys
sys.path = [place for place in sys.path if place]  # nothing from the current folder
import json
try:
    from faster_whisper import WhisperModel
except Exception as error:
    print(json.dumps({"error": str(error)}))
    sys.exit(2)
model = WhisperModel("base", device="cpu", compute_type="int8")
segments, _ = model.transcribe(sys.argv[1], vad_filter=True, beam_size=1, language="en")
print(json.dumps({"text": " ".join(segment.text for segment in segments).strip()}))
)"_L1;

namespace {

// The ports must match those in the arguments with which the servers are started below.
struct Servers
{
    WhisperServer fasterWhisper{u"faster-whisper"_s, 9899};
    WhisperServer whisperCpp{u"whisper.cpp"_s, 9898};
    // Declared last, so it is destroyed first, while the servers still exist.
    StopScope life;
};

/// A program and the file that it needs; none unless both are there.
using Pair = std::optional<std::pair<QString, QString>>;

} // namespace

static Servers &servers()
{
    return Platform::current().shared<Servers>();
}

// Takes the lookups as functions, not their results, because they go to the disk and have to run
// in the background.
static QCoro::Task<Pair> find(QString (*program)(), QString (*file)())
{
    const std::stop_token life = servers().life.token();
    const auto found = co_await Background::ResultOf([program, file] { return std::pair(program(), file()); });
    co_return life.stop_requested() || found.first.isEmpty() || found.second.isEmpty() ? Pair() : found;
}

static LastingProcess::Command launch(const QString &program, const QStringList &arguments, QLatin1StringView logName)
{
    const QString &folder = Platform::current().folders.temporary;
    return {.program = program, .arguments = arguments, .logFile = folder + u'/' + logName, .folder = folder};
}

QCoro::Task<> WhisperSTT::ensureFasterWhisperRunning()
{
    const Pair found = co_await find(fasterWhisperPython, fasterWhisperServerScript);
    if (!found)
        co_return;
    // Only the fixed part is split at spaces; the script's path is added whole, as it may contain
    // some.
    const QStringList arguments = QStringList(found->second) << u"--host 127.0.0.1 --port 9899 --model"_s.split(u' ')
                                                             << qEnvironmentVariable("BRILLHAVEN_FW_MODEL", u"auto"_s);
    co_await servers().fasterWhisper.ensureRunning(launch(found->first, arguments, "brillhaven-faster-whisper.log"_L1));
}

QCoro::Task<> WhisperSTT::ensureWhisperCppRunning()
{
    const Pair found = co_await find(whisperServer, resolvedModelPath);
    if (!found)
        co_return;
    const QStringList arguments = QStringList{u"-m"_s, found->second}
        << u"--host 127.0.0.1 --port 9898 -l en -fa -nt"_s.split(u' ');
    co_await servers().whisperCpp.ensureRunning(launch(found->first, arguments, "brillhaven-whisper.log"_L1));
}

QCoro::Task<bool> WhisperSTT::waitUntilHealthy(std::chrono::milliseconds longest)
{
    const std::stop_token life = servers().life.token();
    co_await ensureFasterWhisperRunning();
    if (!life.stop_requested())
        co_await ensureWhisperCppRunning();

    // With 2850 ms this makes 19 pauses and so 20 rounds of probes. Even a `longest` of 0 gives
    // two rounds. The time that the probes take isn't counted, so the whole may last longer than
    // `longest`.
    for (auto pauses = std::max<qint64>(1, longest / probePause); !life.stop_requested(); --pauses) {
        for (const WhisperServer *server : {&servers().fasterWhisper, &servers().whisperCpp}) {
            if (!life.stop_requested() && co_await server->isHealthy())
                co_return true;
        }
        // There is no pause after the last round, as nothing would follow it.
        if (pauses == 0 || life.stop_requested())
            break;
        co_await Platform::current().clock->sleep(probePause, life);
    }
    co_return false;
}

// The server is a template argument, so that each instance is a plain function that fits into the
// `backends` table.
template<WhisperServer Servers::*server>
static QCoro::Task<QString> inferViaHTTP(QString path)
{
    const std::stop_token life = servers().life.token();
    // Probed again, so that a server that is down is passed over without being sent the recording.
    if (!co_await (servers().*server).isHealthy() || life.stop_requested())
        co_return {};
    co_return co_await (servers().*server).infer(path);
}

static QCoro::Task<QByteArray> outputOf(QString program, QStringList arguments)
{
    const auto outcome = co_await ChildProcess::run({.program = program, .arguments = arguments, .limit = 10min});
    // A run without an outcome counts as empty output. The exit code isn't looked at: the callers
    // judge by the text alone.
    co_return outcome ? outcome->output : QByteArray();
}

static QCoro::Task<QString> inferViaFasterWhisperCLI(QString path)
{
    const std::stop_token life = servers().life.token();
    const QString python = co_await Background::ResultOf(&WhisperSTT::fasterWhisperPython);
    if (life.stop_requested() || python.isEmpty())
        co_return {};
    // The path goes in as an argument of the script, not as part of its code, so quotes in it do
    // no harm.
    const QByteArray output = co_await outputOf(python, {u"-c"_s, fasterWhisperOnce, path});
    // An "error" object has no "text" and so comes out empty.
    co_return Json::parse(output)["text"_L1].toString().trimmed();
}

static QCoro::Task<QString> inferViaWhisperCppCLI(QString path)
{
    const Pair found = co_await find(WhisperSTT::whisperCLI, WhisperSTT::resolvedModelPath);
    if (!found)
        co_return {};
    // `-nt` and `-np` keep time stamps and messages out of the output, which is taken as the
    // transcript as it stands.
    const QStringList arguments = QStringList{u"-m"_s, found->second, u"-f"_s, path}
        << u"-l en -nt -np -fa"_s.split(u' ');
    const QByteArray output = co_await outputOf(found->first, arguments);
    co_return Text::fromUtf8(output).value_or(QString()).trimmed();
}

QCoro::Task<std::optional<QString>> WhisperSTT::transcribe(QString path)
{
    static constexpr struct
    {
        QStringView name;
        QCoro::Task<QString> (*infer)(QString path);
    } backends[] = {{u"faster-whisper", inferViaHTTP<&Servers::fasterWhisper>},
                    {u"whisper.cpp", inferViaHTTP<&Servers::whisperCpp>},
                    {u"faster-whisper-cli", inferViaFasterWhisperCLI},
                    {u"whisper-cli", inferViaWhisperCppCLI}};

    const std::stop_token life = servers().life.token();
    // The answer isn't needed: even if no server is healthy, the commands are still to be tried.
    co_await waitUntilHealthy(19 * probePause); // twenty probes
    for (const auto &backend : backends) {
        if (life.stop_requested())
            break;
        if (const QString text = co_await backend.infer(path); !text.isEmpty()) {
            log(u"[WhisperSTT] backend=%1 chars=%2"_s.arg(backend.name).arg(Text::count(text)));
            co_return text;
        }
    }
    // A recording without words ends here as well, after each backend has been tried.
    co_return std::nullopt;
}
