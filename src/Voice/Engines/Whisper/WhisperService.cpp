/*
 * Finds whisper.cpp's program and a model on disk, and runs the program once for a recording.
 * `transcribe` finds both, converts the recording if its name doesn't mark it as suitable, runs
 * the command with a text file as output, and then discards the converted copy. `ensureReady` uses
 * the same lookups to tell the user what is missing. Searches of the disk go through `Background`,
 * and the stop token is checked between the steps.
 */
#include "Voice/Engines/Whisper/WhisperService.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Voice/Engines/DevLexicon.h"
#include "Voice/Engines/DictationLanguage.h"
#include "Voice/Engines/EngineRecording.h"
#include "Voice/Engines/SpeechFiles.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"
#include "Voice/Engines/Whisper/WhisperOutputPolicy.h"

#include <QDir>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {

// `findTool` hands out this pair only if the program was found and the model passed
// `isUsableModel`.
struct Tool
{
    QString binary;
    QString model;
};

} // namespace

// The order is the preference: fixed install folders come before the two searches by name. An
// empty result means that there is no program, and callers must test for it.
static QString resolveWhisperBinary()
{
    return SpeechFiles::first({u"/opt/homebrew/bin/whisper-cli"_s, u"/usr/local/bin/whisper-cli"_s,
                               u"/opt/homebrew/bin/whisper-cpp"_s, u"/usr/local/bin/whisper-cpp"_s,
                               u"/opt/homebrew/bin/whisper"_s,
                               Platform::current().folders.home + "/.local/bin/whisper-cli"_L1,
                               ChildProcess::find(u"whisper-cli"_s), ChildProcess::find(u"whisper-cpp"_s)},
                              SpeechFiles::isProgram);
}

/// The model's path in the "Models" folder of a developer's checkout; empty without such a folder.
static QString projectModel(WhisperModel model)
{
    QStringList candidates;
    // The current folder and five of its ancestors are tried, nearest first: from `/a/b/c/d/e/f`
    // the last candidate is `/a/Models`. The count is what ends the loop.
    for (QString folder = QDir::currentPath(); candidates.size() < 6; folder = Paths::parent(folder))
        candidates << folder + "/Models"_L1;
    const QString &home = Platform::current().folders.home;
    candidates << home + "/Desktop/Peltrook/Models"_L1 << home + "/Desktop/tarrowind/Models"_L1;
    // The first folder that exists decides, even if this model isn't in it. The path returned may
    // therefore name no file, and callers have to check.
    const QString found = SpeechFiles::first(candidates, QFile::exists);
    return found.isEmpty() ? found : found + u'/' + WhisperModels::fileName(model);
}

static ModelReadyStatus readiness(WhisperModel model)
{
    if (resolveWhisperBinary().isEmpty())
        return {false, u"Install whisper.cpp"_s};
    if (const auto path = ModelDownloadService::resolvedModelPath(model)) {
        // Borrows the sentence that a finished download shows, so that both places word it alike.
        const QString line = DownloadState{.kind = DownloadState::Ready, .model = model}.status();
        return {true, path->contains("Tarrowind"_L1) ? line + " (legacy)"_L1 : line};
    }
    if (QFileInfo::exists(projectModel(model)))
        return {true, Cases::label(model) + " ready (project)"_L1};
    return {false, WhisperModels::downloadButtonTitle(model)};
}

static Result<Tool, SpeechError> findTool(WhisperModel model)
{
    // A downloaded model goes before one in a project folder. The fallback may be empty or name no
    // file, which the test of the model below catches.
    const Tool tool{resolveWhisperBinary(),
                    ModelDownloadService::resolvedModelPath(model).value_or(projectModel(model))};
    if (tool.binary.isEmpty())
        return SpeechError{SpeechError::RuntimeMissing, u"whisper-cli not found. Install whisper.cpp"_s};
    if (!SpeechFiles::isUsableModel(tool.model))
        return SpeechError{SpeechError::ModelMissing,
                           u"Model missing: %1. Download it in Settings → Type"_s.arg(WhisperModels::fileName(model))};
    return tool;
}

static QCoro::Task<Result<QString, SpeechError>> ensureWhisperFriendlyWAV(QString path, std::stop_token stop)
{
    const QString name = Paths::lastComponent(path);
    // Only the file's name is looked at, and case counts: `note-16k.wav` is used as it is, while
    // `note.wav` and `note-16k.WAV` are converted.
    if (name.endsWith(".wav"_L1) && name.contains("16k"_L1))
        co_return path;
    co_return co_await EngineRecording::convert(path, stop);
}

static QCoro::Task<Transcription> run(Tool tool, QString wav, DictationMode mode, QString language,
                                      std::stop_token stop)
{
    const auto [size, output, prompt] = co_await Background::ResultOf([wav] {
        return std::tuple(QFileInfo(wav).size(), SpeechFiles::temporaryPath(u"tarrowind-out-"_s),
                          DevLexicon::whisperPrompt());
    });
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    // A missing file has size 0 and ends here too, before a process is started for nothing.
    if (size < 256)
        co_return WhisperOutputPolicy::emptyOutput;

    // Leaves one core free within bounds: 4 cores give 3 threads, 1 core gives 2, and 12 cores
    // give 6.
    const QString threads = QString::number(std::clamp(QThread::idealThreadCount() - 1, 2, 6));
    QStringList arguments{u"-m"_s, tool.model, u"-f"_s, wav, u"-nt"_s, u"-np"_s, u"-t"_s, threads};
    const QString spoken = DictationLanguage::whisperCode(language);
    // `-l` names the spoken language, and `-tr` translates into English. With "en" as the source
    // there would be nothing to translate, so whisper detects the language itself; another code is
    // passed on unchanged.
    arguments << u"-l"_s << (mode == DictationMode::Translate && spoken == "en"_L1 ? u"auto"_s : spoken);
    if (!prompt.isEmpty())
        arguments << u"--prompt"_s << prompt;
    arguments << u"-bs 5 -bo 5 -nth 0.6 -sns -fa"_s.split(u' ');
    if (mode == DictationMode::Translate)
        arguments << u"-tr"_s;
    // `-of` takes the path without an ending, and whisper adds `.txt`, which is why the file is
    // read under that name below.
    arguments << u"-of"_s << output << u"-otxt"_s;

    // With no time limit, a long recording can run to its end; `stop` is the way to break it off.
    const auto outcome = co_await ChildProcess::run(
        {.program = tool.binary, .arguments = arguments, .limit = ChildProcess::noLimit}, stop);
    // Done whatever the outcome, so that a failed or stopped run leaves no text file behind. A
    // file that can't be read counts as empty text.
    const QByteArray text = co_await Background::ResultOf([file = output + ".txt"_L1] {
        const auto content = Files::read(file);
        QFile::remove(file);
        return content.value_or(QByteArray());
    });
    if (outcome)
        co_return WhisperOutputPolicy::transcript(*outcome, text);
    // A stopped process also ends with an error, so the token is asked first, to report a
    // cancellation and not a failure.
    co_return stop.stop_requested() ? SpeechError::cancelled() : SpeechError::failed(outcome.error().sentence);
}

QCoro::Task<ModelReadyStatus> WhisperService::ensureReady(WhisperModel model)
{
    co_return co_await Background::ResultOf([model] { return readiness(model); });
}

QCoro::Task<Transcription> WhisperService::transcribe(QString audioPath, WhisperModel model, DictationMode mode,
                                                      QString language, std::stop_token stop)
{
    // Refused before the disk is searched or audio is converted.
    if (mode == DictationMode::Translate && WhisperModels::isEnglishOnly(model))
        co_return SpeechError{SpeechError::TranslateUnsupported, u"This English-only model can't translate."_s};

    const auto tool = co_await Background::ResultOf([model] { return findTool(model); });
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    if (!tool)
        co_return tool.error();
    const auto wav = co_await ensureWhisperFriendlyWAV(audioPath, stop);
    if (!wav)
        co_return wav.error();

    const Transcription heard = co_await run(*tool, *wav, mode, language, stop);
    // `run` returns its errors as values, so this is also reached after a failure or a stop. Both
    // paths are passed because `wav` is the caller's own file if nothing was converted.
    co_await EngineRecording::discard(*wav, audioPath);
    co_return heard;
}
