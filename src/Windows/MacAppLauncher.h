#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Facilities/Clock.h"

#include <QCoroTask>

/// Opens things for the user. Each action is logged once and answers with its tool line. An empty text stands for
/// none. Coding agents and Cursor are opened by `Sessions/Launch/AgentLauncher.h`.
namespace MacAppLauncher {

/// By name or bundle identifier; an address or a path goes on to `openPathOrURL`.
QCoro::Task<QString> openApp(QString request);
/// Whether `openApp` would do that. Looks at the disk.
bool isPathOrURL(const QString &request);
/// What is neither goes on to `openApp`.
QCoro::Task<QString> openPathOrURL(QString target);
/// Without a path: the Desktop folder.
QCoro::Task<QString> revealInFinder(QString path = {});
/// A `cwd` that is no folder is dropped.
QCoro::Task<QString> openTerminal(QString cwd = {}, QString command = {});

/// The same, but what runs is `commandWithOrder`. It holds words of the user, so result and log name `command`.
/// Fails unless it was run.
QCoro::Task<QString> openTerminalWithOrder(QString cwd, QString command, QString commandWithOrder);

QString actionName(const QString &command);

/// The start time for `finish`.
Clock::Duration now();
/// Logs the result and returns its tool line.
QString finish(const MacActionResult &result, Clock::Duration t0);

} // namespace MacAppLauncher
