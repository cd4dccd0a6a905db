/*
 * Joins three sources into one page: the chosen engine and model from the settings, the model's
 * status from `EngineReadiness`, and the progress from `ModelDownloadService`. Which Whisper
 * models are on disk is looked up in the background and kept in `m_onDisk`, because getters must
 * read no file. The constructor starts the first look, and later ones follow when the download
 * state changes and no download is running. Selections go to the settings, whose signals make the
 * view read again.
 */
#include "App/Settings/Dictation/TypeEnginePage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Platform/Background.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"

using namespace Qt::StringLiterals;

static DictationSettings &settings()
{
    return DictationController::shared().settings();
}

static EngineReadiness &readiness()
{
    return DictationController::shared().readiness();
}

static const DownloadState &downloadState()
{
    return ModelDownloadService::shared().state();
}

TypeEnginePage::TypeEnginePage(AppState &app) : SettingsPage(app)
{
    follow(&settings(), &DictationSettings::transcriptionEngineChanged, &DictationSettings::selectedModelChanged);
    follow(&readiness(), &EngineReadiness::modelStatusChanged);
    follow(&ModelDownloadService::shared(), &ModelDownloadService::stateChanged);
    connect(&ModelDownloadService::shared(), &ModelDownloadService::stateChanged, this, [this] {
        // The model is added at once, since the look below answers only later. The test for
        // `contains` keeps it from being listed twice.
        if (downloadState().kind == DownloadState::Ready && !m_onDisk.contains(downloadState().model)) {
            m_onDisk << downloadState().model; // else the download button would appear for a moment
            Q_EMIT changed();
        }
        // The state also changes while a download is running; looking at the disk is put off until
        // it has ended, whether well or not.
        if (!isDownloading())
            lookForModels();
    });
    lookForModels();
}

// Replaces `m_onDisk` as a whole, so a model that has gone from the disk drops out too.
void TypeEnginePage::lookForModels()
{
    const auto look = [] {
        QList<WhisperModel> found = Cases::all<WhisperModel>();
        // Starts with all models and takes out those that are not downloaded, which keeps the
        // order of the enumeration.
        found.removeIf(std::not_fn(ModelDownloadService::isDownloaded));
        return found;
    };
    Background::run(this, look, [this, stop = m_look.renew()](const QList<WhisperModel> &found) {
        // A look begun before a download ended could still lack the new model; its stopped token
        // keeps that old list from replacing the newer one.
        if (stop.stop_requested())
            return;
        m_onDisk = found;
        Q_EMIT changed();
    });
}

QList<SettingsChoice> TypeEnginePage::engines() const
{
    QList<SettingsChoice> rows;
    // The raw value serves as `id`, which `selectEngine` turns back into the engine.
    for (const auto engine : Cases::all<TranscriptionEngine>())
        rows << SettingsChoice{Cases::rawValue(engine), Cases::label(engine), detail(engine)};
    return rows;
}

QString TypeEnginePage::engine() const
{
    return Cases::rawValue(settings().transcriptionEngine());
}

QString TypeEnginePage::modelStatus() const
{
    return readiness().modelStatus();
}

QList<SettingsChoice> TypeEnginePage::models() const
{
    QList<SettingsChoice> rows;
    for (const auto model : Cases::all<WhisperModel>()) {
        // The status comes from the remembered list, so building the rows doesn't touch the disk.
        const QString status = WhisperModels::statusLine(model, m_onDisk.contains(model));
        rows << SettingsChoice{Cases::rawValue(model), Cases::label(model),
                               status + u" · "_s + WhisperModels::description(model)};
    }
    return rows;
}

QString TypeEnginePage::model() const
{
    return Cases::rawValue(settings().selectedModel());
}

// Tells what the last look found for the selected model, so it is false until the first look has
// come back.
bool TypeEnginePage::isModelOnDisk() const
{
    return m_onDisk.contains(settings().selectedModel());
}

QString TypeEnginePage::modelLine() const
{
    return WhisperModels::statusLine(settings().selectedModel(), isModelOnDisk());
}

// Names the selected model with a tick whether or not it is on disk; the view has `isModelOnDisk`
// to decide if the line fits.
QString TypeEnginePage::onDiskLine() const
{
    const WhisperModel model = settings().selectedModel();
    return u"✓ %1 · %2"_s.arg(Cases::label(model), WhisperModels::downloadSizeLabel(model));
}

QString TypeEnginePage::downloadTitle() const
{
    return WhisperModels::downloadButtonTitle(settings().selectedModel());
}

QString TypeEnginePage::modelsFolder() const
{
    return ModelDownloadService::modelsDirectoryDisplayPath();
}

bool TypeEnginePage::isDownloading() const
{
    return downloadState().kind == DownloadState::Downloading;
}

double TypeEnginePage::downloadProgress() const
{
    return downloadState().progress;
}

QString TypeEnginePage::downloadStatus() const
{
    return downloadState().status();
}

void TypeEnginePage::selectEngine(const QString &id)
{
    // An id that stands for no engine is ignored, and the setting stays as it is.
    if (const auto engine = Cases::fromRawValue<TranscriptionEngine>(id))
        settings().setTranscriptionEngine(*engine);
}

void TypeEnginePage::selectModel(const QString &id)
{
    if (const auto model = Cases::fromRawValue<WhisperModel>(id)) {
        settings().setSelectedModel(*model);
        // Comes after the setter, so that the status is worked out for the new model and not the
        // former one. This also runs if the same model is selected again.
        readiness().refreshModelStatus(PromptForPermissions::Yes);
    }
}

void TypeEnginePage::download()
{
    // A model known to be on disk is loaded again with `Force::Yes`; otherwise the call goes out
    // with `Force::No`.
    readiness().downloadWhisperModel(settings().selectedModel(), isModelOnDisk() ? Force::Yes : Force::No);
}

void TypeEnginePage::cancelDownload()
{
    // The token is that of the download whose state the page shows at this moment.
    ModelDownloadService::shared().cancelDownload(downloadState().token);
}

#include "moc_TypeEnginePage.cpp"
