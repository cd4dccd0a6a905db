#pragma once

#include <QCoroTask>
#include <QString>

#include <optional>

/// Parakeet with whichever model is on disk. Failures go to the log. Main thread only.
namespace ParakeetSTT {

void ensureWarm();
[[nodiscard]] QCoro::Task<std::optional<QString>> transcribe(QString path);

} // namespace ParakeetSTT
