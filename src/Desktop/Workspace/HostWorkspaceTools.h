#pragma once

#include "Desktop/MacActionResult.h"
#include "Safety/HostWorkspacePaths.h"

#include <QJsonObject>

#include <stop_token>

/// The small file tools and the inspect-only shell. They block for up to 8 s, or until `stop`: call them through
/// `Background`.
namespace HostWorkspaceTools {

/// An empty workspace is the Desktop.
MacActionResult execute(const QString &name, const QJsonObject &args, const QString &workspace,
                        const std::stop_token &stop = {});
MacActionResult bash(const QString &command, const QString &cwd, const QString &workspace,
                     const std::stop_token &stop = {});
/// Any command, in the user's own shell and for a minute at most. Only after his yes.
MacActionResult shell(const QString &command, const QString &cwd, const QString &workspace,
                      const std::stop_token &stop = {});

/// Why `write_file` could not do it, whatever the user says to it.
std::optional<MacActionResult> refusalOfWrite(const QJsonObject &args, const QString &workspace);

/// A write that was only recovered from a reply's text replaces no file. Its "path" must be resolved already.
std::optional<QString> recoveredOverwriteRefusal(const QString &tool, const QJsonObject &args);

} // namespace HostWorkspaceTools
