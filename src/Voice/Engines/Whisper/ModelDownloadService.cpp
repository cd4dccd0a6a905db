/*
 * Downloads a model into a partial file, checks it there and renames it to its final name.
 * `download` decides whether there is anything to do, and `fetch` carries it through, with the
 * disk work in the background. The published state also serves as the lock: while it says
 * Downloading, no second download begins. The token ties a cancellation to one download, and the
 * stop token of the run keeps a cancelled run from overwriting the state that came after it.
 */
#include "Voice/Engines/Whisper/ModelDownloadService.h"

#include "Platform/Background.h"
#include "Platform/Network/HttpDownload.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "Voice/Engines/SpeechFiles.h"
#include "Voice/Engines/Whisper/WhisperModelFileCheck.h"

#include <QDir>

#include <filesystem>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// A download grows in a file beside its final place, so that it gets there in one step. Files that an end of the
/// program has cut short are removed here.
static QString newPartialFile(QUuid token)
{
    QDir folder(ModelDownloadService::modelsDirectory());
    folder.mkpath(u"."_s);
    // The pattern fits every token, so the file of a cancelled run that hasn't cleaned up yet goes
    // too.
    for (const QString &leftover : folder.entryList({u"tarrowind-model-*.bin"_s}, QDir::Files))
        folder.remove(leftover);
    return folder.filePath(u"tarrowind-model-%1.bin"_s.arg(token.toString(QUuid::WithoutBraces).toUpper()));
}

/// Answers with the reason why the model could not be put in place, if there is one.
static std::optional<QString> putInPlace(const QString &partial, WhisperModel model,
                                         const ModelDownloadService::Source &source, const std::stop_token &run)
{
    // The check reads the whole file, so a stop may come in the meantime. The answer is then empty
    // although nothing was moved; `fetch` must look at the stop before it trusts that answer.
    auto fault = WhisperModelFileCheck::validate(partial, source.bytes, source.sha256);
    if (fault || run.stop_requested())
        return fault;
    const QFile place(Paths::parent(partial) + u'/' + WhisperModels::fileName(model));
    std::error_code error;
    // Both paths are in the same folder, so this is a plain rename that replaces an older model in
    // one step. With the error code it reports a failure instead of throwing.
    std::filesystem::rename(QFile(partial).filesystemFileName(), place.filesystemFileName(), error);
    if (error)
        return u"The download could not be saved: %1."_s.arg(qt_error_string(error.value()));
    return std::nullopt;
}

ModelDownloadService::Source ModelDownloadService::catalog(WhisperModel model)
{
    return {WhisperModels::downloadURL(model), WhisperModels::expectedBytes(model),
            WhisperModels::expectedSHA256(model)};
}

ModelDownloadService::ModelDownloadService(std::function<Source(WhisperModel)> source) : m_source(std::move(source)) {}

ModelDownloadService &ModelDownloadService::shared()
{
    return Platform::current().shared<ModelDownloadService>();
}

QCoro::Task<std::optional<SpeechError>> ModelDownloadService::download(WhisperModel model, Force force,
                                                                       std::stop_token stop)
{
    const std::stop_token life = m_life.token();
    // A forced download skips the look at the disk, and with it the wait.
    const bool isThere = force == Force::No && co_await Background::ResultOf([model] { return isDownloaded(model); });
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    // Read after the wait, because another download may have begun during it. From here until the
    // state is set there is no further wait, so two calls can't both find the service free.
    const bool isBusy = state().kind == DownloadState::Downloading;
    if (isThere) {
        if (!isBusy) // else the download of another model would lose its progress and its button
            setState({.kind = DownloadState::Ready, .model = model, .progress = 1});
        co_return std::nullopt;
    }
    if (isBusy)
        co_return SpeechError{SpeechError::AlreadyDownloading, u"A model download is already running."_s};

    const QUuid token = QUuid::createUuid();
    const std::stop_token run = m_run.renew();
    setState({.kind = DownloadState::Downloading, .token = token, .model = model});
    // If `stop` was requested earlier, this runs at once and `fetch` begins with a stopped run.
    // The callback lives in this coroutine, so it listens until `fetch` has finished.
    const std::stop_callback onStop(stop, [this, token, run] {
        if (!run.stop_requested())
            cancelDownload(token);
    });
    co_return co_await fetch(model, token, run);
}

QCoro::Task<std::optional<SpeechError>> ModelDownloadService::fetch(WhisperModel model, QUuid token,
                                                                    std::stop_token run)
{
    const Source source = m_source(model);
    const QString partial = co_await Background::ResultOf([token] { return newPartialFile(token); });
    const auto report = [this, token, model, total = double(source.bytes)](qint64 bytes) {
        // Capped at 1 in case more bytes arrive than the catalogue promises. For the Base model's
        // 147951465 bytes, 73975732 give about 0.5.
        setState({DownloadState::Downloading, token, model, std::min(1.0, double(bytes) / total)});
    };
    const Http::Request request{.url = source.url, .headers = {{"User-Agent", "Brillhaven/1.0"}}, .limit = 60s};
    const auto arrived = co_await Http::download(request, partial, report, run);

    const auto fault = co_await Background::ResultOf([=] {
        auto found = arrived ? putInPlace(partial, model, source, run) : arrived.error().sentence;
        // Clears up after a failure or a stop. After a successful rename there is nothing left
        // under this name.
        QFile::remove(partial);
        return found;
    });
    // The state is left alone here: the cancellation has set it already, and by now it may belong
    // to the next download. A stop that comes just after the rename also ends here, with the model
    // in place.
    if (run.stop_requested())
        co_return SpeechError::cancelled();
    if (!fault) {
        setState({.kind = DownloadState::Ready, .model = model, .progress = 1});
        co_return std::nullopt;
    }
    // Whatever goes wrong once the file has arrived counts as rejected, as does
    // `HttpError::Refused`; other errors of the transfer count as failed.
    const bool isRejected = arrived || arrived.error().kind == HttpError::Refused;
    setState({.kind = isRejected ? DownloadState::Rejected : DownloadState::Failed, .message = *fault});
    co_return SpeechError::failed(*fault);
}

void ModelDownloadService::cancelDownload(QUuid token)
{
    // A late cancellation, meant for a download that is over, changes nothing.
    if (state().kind != DownloadState::Downloading || state().token != token)
        return;
    // Stopped before the new state is published, since a listener might begin the next download at
    // once and that one must not be stopped.
    m_run.stop();
    setState({.kind = DownloadState::Cancelled});
}

QString ModelDownloadService::modelsDirectory()
{
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/Models"_L1;
}

QString ModelDownloadService::legacyModelsDirectory()
{
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Tarrowind/Models"_L1;
}

QString ModelDownloadService::modelsDirectoryDisplayPath()
{
    return Paths::abbreviatingHome(modelsDirectory(), Platform::current().folders.home);
}

bool ModelDownloadService::isDownloaded(WhisperModel model)
{
    return resolvedModelPath(model).has_value();
}

std::optional<QString> ModelDownloadService::resolvedModelPath(WhisperModel model)
{
    // The current folder wins if both hold the model. Downloads are only ever written to that one.
    for (const QString &folder : {modelsDirectory(), legacyModelsDirectory()}) {
        if (QString path = folder + u'/' + WhisperModels::fileName(model); SpeechFiles::isUsableModel(path))
            return path;
    }
    return std::nullopt;
}

#include "moc_ModelDownloadService.cpp"
