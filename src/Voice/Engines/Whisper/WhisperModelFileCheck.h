#pragma once

#include <QString>

#include <optional>

namespace WhisperModelFileCheck {

/// What is wrong with a downloaded model, if anything. Reads all of it: not for the main thread.
std::optional<QString> validate(const QString &path, qint64 expectedBytes, const QByteArray &expectedSHA256);

} // namespace WhisperModelFileCheck
