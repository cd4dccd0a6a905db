#pragma once

#include "Platform/Storage/Files.h"

#include <QCoroTask>
#include <QList>
#include <QString>

#include <chrono>
#include <optional>

/// Transcribes with whichever Whisper of this machine answers first: the faster-whisper server, the whisper.cpp server,
/// then the command of each. Servers are started when needed and left running. Failures go to the log.
namespace WhisperSTT {

// Main thread only.
[[nodiscard]] QCoro::Task<std::optional<QString>> transcribe(QString path);
QCoro::Task<> ensureFasterWhisperRunning();
QCoro::Task<> ensureWhisperCppRunning();
/// Starts the servers that are installed, and tells whether one has answered in time.
[[nodiscard]] QCoro::Task<bool> waitUntilHealthy(std::chrono::milliseconds longest);

// These go to the disk: not for the main thread. A path is empty if there is no such file.
bool isAvailable();
QString whisperCLI();
QString whisperServer();
QString fasterWhisperPython();
QString fasterWhisperServerScript();
QString resolvedModelPath();
/// The path of a new recording in the temporary folder.
Result<QString, FileError> writeWAV(const QList<float> &samples, double sampleRate);

} // namespace WhisperSTT
