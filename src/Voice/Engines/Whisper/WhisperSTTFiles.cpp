/*
 * Finds the programs, scripts and models that the Whisper backends need, and writes recordings as
 * WAV files. Each lookup lists its candidates in order of preference and takes the first that
 * passes a check. Nothing is remembered between calls, so a tool installed later is found without
 * a restart.
 */
#include "Voice/Engines/Whisper/WhisperSTT.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Settings/Setting.h"
#include "Voice/Engines/SpeechFiles.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"
#include "Voice/Hearing/DictationPCMWav.h"

#include <QtEndian>

using namespace Qt::StringLiterals;

static QString findTool(const QString &name)
{
    // A Mac app opened from the Finder doesn't get the shell's PATH, so Homebrew's folders are
    // named outright.
    return SpeechFiles::first({"/opt/homebrew/bin/"_L1 + name, "/usr/local/bin/"_L1 + name, ChildProcess::find(name)},
                              SpeechFiles::isProgram);
}

QString WhisperSTT::whisperCLI()
{
    return findTool(u"whisper-cli"_s);
}

QString WhisperSTT::whisperServer()
{
    return findTool(u"whisper-server"_s);
}

QString WhisperSTT::fasterWhisperPython()
{
    const Platform &platform = Platform::current();
    const QString own = platform.folders.dotFolder() + "/faster-whisper-venv/bin/python"_L1;
    // The environment variable goes first, so that it can override the other places.
    return SpeechFiles::first({qEnvironmentVariable("BRILLHAVEN_FW_PYTHON"), own, own + u'3',
                               platform.bundle.path + "/Contents/Resources/faster-whisper-venv/bin/python3"_L1},
                              SpeechFiles::isProgram);
}

QString WhisperSTT::fasterWhisperServerScript()
{
    // Never looks in the current folder: whoever can write there could have a script of their own run.
    const QString name = u"faster-whisper-server.py"_s;
    const QStringList candidates{Platform::current().folders.home + "/Desktop/brillhaven/scripts/"_L1 + name};
    // Being readable is enough, since Python is what runs the script.
    return SpeechFiles::first(candidates + SpeechFiles::resourceCandidates(name),
                              [](const QString &path) { return QFileInfo(path).isReadable(); });
}

QString WhisperSTT::resolvedModelPath()
{
    constexpr TextSetting whisperModelPath{.key = u"brillhaven.whisperModelPath", .trim = Trim::OnRead};
    QStringList candidates{qEnvironmentVariable("WHISPER_MODEL"), whisperModelPath()};
    // The order is by model first, then by folder: a `Small` in either folder wins over a
    // `DistillSmallEn`.
    for (const WhisperModel model : {WhisperModel::Small, WhisperModel::DistillSmallEn}) {
        const QString name = WhisperModels::fileName(model);
        candidates << ModelDownloadService::legacyModelsDirectory() + u'/' + name
                   << Platform::current().folders.home + "/Desktop/Peltrook/Models/"_L1 + name;
    }
    candidates << u"/opt/homebrew/share/whisper-cpp/for-tests-ggml-tiny.bin"_s;
    return SpeechFiles::first(candidates, SpeechFiles::isUsableModel);
}

bool WhisperSTT::isAvailable()
{
    if (!fasterWhisperPython().isEmpty() && !fasterWhisperServerScript().isEmpty())
        return true;
    // Either program will do, but both need a model file.
    return (!whisperCLI().isEmpty() || !whisperServer().isEmpty()) && !resolvedModelPath().isEmpty();
}

Result<QString, FileError> WhisperSTT::writeWAV(const QList<float> &samples, double sampleRate)
{
    QByteArray wav = DictationPCMWav::header(qRound(sampleRate), samples.size());
    for (const float sample : samples) {
        // Samples beyond the range are clipped: 0.5 gives 16383, -2 gives -32767 and 1.5 gives
        // 32767. The test is `sample < 1` so that NaN, too, takes the constant, as converting it
        // to an integer is undefined. WAV wants little-endian values, whatever the machine.
        const qint16_le value(sample < 1 ? qint16(std::max(sample, -1.0F) * 32767) : qint16(32767));
        wav.append(reinterpret_cast<const char *>(&value), sizeof value);
    }
    const QString path = SpeechFiles::temporaryPath(u"bh-ptt-"_s, u".wav"_s);
    // A recording of someone's voice is private, so only the owner may read the file.
    if (const auto written = Files::replace(path, wav, Files::Readers::OwnerOnly); !written)
        return written.error();
    return path;
}
