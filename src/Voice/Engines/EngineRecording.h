#pragma once

#include "Voice/Engines/SpeechError.h"

#include <QCoroTask>

#include <stop_token>

/// Recordings in the form that the engines read: 16 kHz, one channel, 16 bits.
namespace EngineRecording {

/// The path of a converted copy; `path` itself if there is no ffmpeg, or it can't read the file.
[[nodiscard]] QCoro::Task<Result<QString, SpeechError>> convert(QString path, std::stop_token stop);
/// Removes the copy that `convert` has made, if it made one.
[[nodiscard]] QCoro::Task<> discard(QString converted, QString original);

} // namespace EngineRecording
