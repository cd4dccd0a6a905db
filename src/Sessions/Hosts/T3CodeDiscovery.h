#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;

/// The threads of the application T3 Code, as cards. Whatever fails yields fewer of them.
namespace T3CodeDiscovery {

inline constexpr QStringView waitingSubtitle = u"Needs your input · T3 Code";

bool isThread(const AgentSession &card);

/// The cards, and last the threads, which take the place of bare processes that T3 Code has started.
QList<AgentSession> discoverAndMerge(QList<AgentSession> cards, const ScanContext &context);
QList<AgentSession> sessions(const QString &databasePath, std::optional<int> appPID, const QDateTime &now);

} // namespace T3CodeDiscovery
