#pragma once

#include "App/Copies/ExtraCopyReport.h"

#include <QStringList>

struct RunningApplication;

/// Finds the other copies of the program, on disk and running, and quits them.
namespace ExtraBrillhavenProbe {

/// For this copy and this user, as things stand now. Safe from any thread.
ExtraCopyReport scan();
/// The bundles that exist at the usual places of installing and building. One may be named twice.
QStringList discoverOnDisk(const QString &home);

bool looksLikeBrillhaven(const RunningApplication &application);
/// Its bundle, else its executable.
QString pathOf(const RunningApplication &application);
/// The running copies but this process.
QList<RunningApplication> runningPeers();
QStringList runningPeerPaths();

/// Asks the report's extras and all running builds to quit, but never a copy in /Applications. Says how many.
int quitExtras(const ExtraCopyReport &report);
void copyResetCommands();

} // namespace ExtraBrillhavenProbe
