#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Result.h"
#include "Platform/Storage/FileStamp.h"
#include "Safety/HostCommand.h"
#include "Safety/HostWorkspacePaths.h"

#include <QJsonObject>

#include <stop_token>

/// The small file tools, and commands. They block for up to 8 s, a command for up to 60 s, or until `stop`: call them
/// through `Background`. All calls for one request have the same `stop`.
namespace HostWorkspaceTools {

/// An empty workspace is the Desktop.
MacActionResult execute(const QString &name, const QJsonObject &args, const QString &workspace,
                        const std::stop_token &stop = {});
/// A look for 8 s at most; anything else for a minute, and only after the user's yes.
MacActionResult run(const HostCommand &command, const std::stop_token &stop = {});

/// The file that is there, or why `write_file` could not do it, whatever the user says to it. With `agreed`, it replaces
/// no other.
Result<std::optional<FileStamp>, MacActionResult> aimToWrite(const QJsonObject &args, const QString &workspace,
                                                             const std::stop_token &stop,
                                                             const std::optional<FileStamp> &agreed = {});
/// The brain has been shown what all calls for that request have brought; but these results had no room in its window, so
/// the files among them have not been read whole.
void noteShown(const QStringList &cutResults, const std::stop_token &stop);

} // namespace HostWorkspaceTools
