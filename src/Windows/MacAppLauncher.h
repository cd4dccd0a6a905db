#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Facilities/Clock.h"

#include <QCoroTask>

#include <stop_token>

/// Opens things for the user. Each action is logged once. An empty text stands for none. Coding agents and Cursor are
/// opened by `Sessions/Launch/AgentLauncher.h`.
namespace MacAppLauncher {

/// By name or bundle identifier; an address or a path goes on to `openPathOrURL`.
QCoro::Task<MacActionResult> openApp(QString request);
/// Whether `openApp` would do that. Looks at the disk.
bool isPathOrURL(const QString &request);
/// What is neither goes on to `openApp`.
QCoro::Task<MacActionResult> openPathOrURL(QString target);
/// Without a path: the Desktop folder.
QCoro::Task<MacActionResult> revealInFinder(QString path = {});
/// A `cwd` that is no folder is dropped. What `preparation` does goes without saying. After `stop` none is opened.
QCoro::Task<MacActionResult> openTerminal(QString cwd = {}, QString command = {}, QString preparation = {},
                                          std::stop_token stop = {});

/// The same, but what runs is `commandWithOrder`. It holds words of the user, so result and log name `command`.
/// Fails unless it was run.
QCoro::Task<MacActionResult> openTerminalWithOrder(QString cwd, QString command, QString commandWithOrder,
                                                   std::stop_token stop = {});

/// Whether the command of such a terminal was run, and not only a bare window opened.
bool hasRun(const MacActionResult &opening);

QString actionName(const QString &command);

/// The start time for `finish`.
Clock::Duration now();
/// Logs the result and returns it.
MacActionResult finish(const MacActionResult &result, Clock::Duration t0);

} // namespace MacAppLauncher
