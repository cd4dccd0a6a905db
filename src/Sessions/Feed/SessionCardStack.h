#pragma once

#include "Sessions/Grouping/VelmoraBotGroupingPolicy.h"

#include <QSet>

/// A session with its sub-agents, sub-agents whose parent is not in their section, or a workspace of Velmora Bot.
struct SessionCardStack
{
    QString id;
    std::optional<AgentSession> parent;
    QList<AgentSession> subagents; ///< newest first; of a workspace, all its sessions
    std::optional<VelmoraBotGroupingPolicy::Group> velmoraBotGroup;
};

/// The stacks of one section of the list: those that wait for the user, the others, and the persona's notes; in
/// each of these three the newest first. `context` is the whole list.
QList<SessionCardStack> sessionCardStacks(const QList<AgentSession> &sessions, const QList<AgentSession> &context,
                                          const QString &home, const QSet<QString> &waitingIDs = {});
