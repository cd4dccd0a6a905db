#pragma once

#include "Sessions/Grouping/SessionGroup.h"

/// How the island's cards are grouped, and how much room they take. The panel is sized by this before its views exist.
namespace SessionIslandSlotPolicy {

enum class Clustering { None, ByProject };

/// "all" also for an empty mode, and for "project", which earlier versions had.
QString normalizedGroupingMode(const QString &mode);

/// The sections of the list; none is empty. A mode other than "status" and "cli" has one, without a header.
QList<SessionGroup> feedGroups(const QList<AgentSession> &cards, const QString &groupingMode,
                               const QSet<QString> &waitingIDs = {});

/// Sub-agents whose parent is not in their section share a stack if this key is the same.
QString orphanStackKey(const AgentSession &card);

/// How many stacks one section has; `context` is the whole list.
int stackCount(const QList<AgentSession> &section, const QList<AgentSession> &context, Clustering clustering,
               const QString &home);
/// The stacks of all sections.
int realCardCount(const QList<AgentSession> &cards, const QString &groupingMode, const QString &home);

} // namespace SessionIslandSlotPolicy
