#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;

/// The sessions in OpenCode's database.
namespace OpencodeScanner {

/// Newest first.
QList<AgentSession> findOpencodeSessionsFromDB(const ScanContext &scan);

/// The session that a process in this folder has, however old it is.
std::optional<AgentSession> latestSessionIn(const ScanContext &scan, const QString &cwd);

/// None for the title that a session has until it gets a real one.
std::optional<QString> cleanOpencodeTitle(const QString &title);

} // namespace OpencodeScanner
