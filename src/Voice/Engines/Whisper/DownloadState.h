#pragma once

#include "Voice/Engines/Whisper/WhisperModel.h"

#include <QUuid>

/// Where the download of a Whisper model stands.
struct DownloadState
{
    enum Kind { Idle, Downloading, Ready, Failed, Rejected, Cancelled };
    Kind kind = Idle;
    QUuid token = {}; ///< names this download while it runs
    WhisperModel model = {}; ///< set while downloading, and when ready
    double progress = 0; ///< up to 1 while downloading, 1 when ready, else 0
    QString message = {}; ///< why the download failed or was rejected

    QString status() const;
    bool operator==(const DownloadState &) const = default;
};
