#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Facilities/Clock.h"

#include <QCoroTask>

#include <stop_token>

/// Opens things for the user. Each action is logged once. An empty text stands for none. Coding agents and Cursor are
/// opened by `Sessions/Launch/AgentLauncher.h`.
namespace MacAppLauncher {

/// Opens an application by its name or bundle identifier. An address or a path goes on to `openPathOrURL`.
QCoro::Task<MacActionResult> openApp(QString request);
/// Whether `openApp` would take the request for an address or a path. Looks at the disk.
bool isPathOrURL(const QString &request);
/// Opens an address or a path. Anything else goes on to `openApp`.
QCoro::Task<MacActionResult> openPathOrURL(QString target);
/// Shows a file in the file manager; without a path the user's desktop folder.
QCoro::Task<MacActionResult> revealInFinder(QString path = {});
/// Opens a terminal that runs `command`. A `cwd` that is no folder is ignored. `preparation` runs before the command,
/// and is neither shown nor logged. After `stop` no terminal is opened.
QCoro::Task<MacActionResult> openTerminal(QString cwd = {}, QString command = {}, QString preparation = {},
                                          std::stop_token stop = {});

/// Opens a terminal that runs `commandWithOrder`. That holds the user's words, so the result and the log name `command`
/// instead. Fails unless the command was run.
QCoro::Task<MacActionResult> openTerminalWithOrder(QString cwd, QString command, QString commandWithOrder,
                                                   std::stop_token stop = {});

/// Whether a terminal's command was run, and not only an empty window opened.
bool hasRun(const MacActionResult &opening);

QString actionName(const QString &command);

/// The start time for `finish`.
Clock::Duration now();
/// Logs the result and returns it.
MacActionResult finish(const MacActionResult &result, Clock::Duration t0);

} // namespace MacAppLauncher
