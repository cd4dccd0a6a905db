#pragma once

#include "App/Copies/ExtraCopyReport.h"

#include <QStringList>

struct RunningApplication;

/// Finds the other copies of the program that run, and quits them.
namespace ExtraBrillhavenProbe {

/// For this copy and this user, as things stand now. Safe from any thread.
ExtraCopyReport scan();

bool looksLikeBrillhaven(const RunningApplication &application);
/// Its bundle, else its executable.
QString pathOf(const RunningApplication &application);
/// The running copies but this process.
QList<RunningApplication> runningPeers();
QStringList runningPeerPaths();

/// Asks the report's extras and all running builds to quit, but never a copy in /Applications. Says how many.
int quitExtras(const ExtraCopyReport &report);

} // namespace ExtraBrillhavenProbe
