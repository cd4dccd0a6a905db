/*
 * Offers a view the engines and Whisper models as lists of choices, with the chosen ones given by
 * id, and the state of a download. Selections come back as the same ids.
 */
#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"
#include "Platform/StopScope.h"
#include "Voice/Engines/Whisper/DownloadState.h"

/// The choice of the speech engine, and Whisper's models.
class TypeEnginePage : public SettingsPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, engines)
    SHOWN(QString, engine)
    SHOWN(QString, modelStatus)
    SHOWN(QList<SettingsChoice>, models)
    SHOWN(QString, model)
    SHOWN(bool, isModelOnDisk)
    SHOWN(QString, modelLine)
    SHOWN(QString, onDiskLine)
    SHOWN(QString, downloadTitle)
    SHOWN_CONSTANT(QString, modelsFolder)
    SHOWN(bool, isDownloading)
    SHOWN(double, downloadProgress)
    SHOWN(QString, downloadStatus)

public:
    explicit TypeEnginePage(AppState &app);

    // `id` is the raw value, as in the rows of `engines`; an unknown one does nothing.
    Q_INVOKABLE void selectEngine(const QString &id);
    Q_INVOKABLE void selectModel(const QString &id);
    /// Loads a model again that is on disk already.
    Q_INVOKABLE void download();
    Q_INVOKABLE void cancelDownload();

private:
    void lookForModels();

    // What the last look found, plus a model whose download has just ended.
    QList<WhisperModel> m_onDisk;
    // Marks an older look as stopped when a new one begins.
    StopScope m_look;
};
