#pragma once

#include <QProcessEnvironment>

#include <chrono>
#include <optional>

/// Herdr's command-line tool. None of this is for the main thread.
namespace HerdrTool {

std::optional<QString> binaryPath(const QProcessEnvironment &environment, const QString &home);
QString socketPath(const QProcessEnvironment &environment, const QString &home);

/// The tool's output, else its errors; none if it did not start, or not end in time.
std::optional<QByteArray> runCLI(const QString &binary, const QStringList &arguments,
                                 std::chrono::milliseconds timeout);
/// By the tool's output: its exit status says nothing.
bool cliSucceeded(const QByteArray &output);

} // namespace HerdrTool
