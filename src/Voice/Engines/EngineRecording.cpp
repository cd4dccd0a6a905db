#include "Voice/Engines/EngineRecording.h"

#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Voice/Engines/SpeechFiles.h"

#include <QFile>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QCoro::Task<Result<QString, SpeechError>> EngineRecording::convert(QString path, std::stop_token stop)
{
    const auto [ffmpeg, output] = co_await Background::ResultOf([] {
        return std::pair(ChildProcess::find(u"ffmpeg"_s), SpeechFiles::temporaryPath(u"tarrowind-16k-"_s, u".wav"_s));
    });
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    if (ffmpeg.isEmpty())
        co_return path;

    const ChildProcess::Command command{.program = ffmpeg,
                                        .arguments = {u"-y"_s, u"-hide_banner"_s, u"-loglevel"_s, u"error"_s, u"-i"_s,
                                                      path, u"-ar"_s, u"16000"_s, u"-ac"_s, u"1"_s, u"-c:a"_s,
                                                      u"pcm_s16le"_s, output},
                                        .limit = 5min,
                                        .keptOutput = 0};
    const auto outcome = co_await ChildProcess::run(command, stop);
    const bool wentWell = outcome && outcome->exitCode == 0;
    const bool isConverted = co_await Background::ResultOf([wentWell, output] {
        if (!wentWell)
            QFile::remove(output);
        return wentWell && QFile::exists(output);
    });
    if (isConverted)
        co_return output;
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    if (!outcome && outcome.error().kind == ChildProcess::Failure::NotStarted)
        co_return SpeechError::failed(outcome.error().sentence);
    co_return path;
}

QCoro::Task<> EngineRecording::discard(QString converted, QString original)
{
    if (converted != original)
        co_await Background::ResultOf([converted] { return QFile::remove(converted); });
}
