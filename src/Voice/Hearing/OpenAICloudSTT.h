#pragma once

#include <QCoroTask>
#include <QString>

#include <optional>
#include <stop_token>

/// Has OpenAI transcribe a recording. A failure is a line in the log, and no text.
namespace OpenAICloudSTT {

[[nodiscard]] QCoro::Task<std::optional<QString>> transcribe(QString path, std::stop_token stop);

} // namespace OpenAICloudSTT
