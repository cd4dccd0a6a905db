#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

/// Doubts a tool that reports success.
namespace ToolResultVerification {

/// A line for the brain to read with the result. Looks at the disk.
std::optional<QString> verify(const QString &tool, const QJsonObject &args, const QString &result);

} // namespace ToolResultVerification
