#pragma once

#include "Platform/Cases.h"
#include "Sessions/AgentSession.h"

/// The cards of Velmora Bot, in one stack for each folder it works in.
namespace VelmoraBotGroupingPolicy {

struct Workspace
{
    QString key;
    QString label;
    std::optional<QString> pathSubtitle;

    bool operator==(const Workspace &) const = default;
};

struct Group
{
    Workspace workspace;
    QList<AgentSession> sessions; ///< newest first

    QString id() const;
    int liveCount() const;
    bool operator==(const Group &) const = default;
};

enum class Category { AgentSessions, LocalTools };
CASES(Category, {AgentSessions, u"Agent sessions"}, {LocalTools, u"Local tools"})

struct Section
{
    Category category = Category::AgentSessions;
    QList<AgentSession> sessions; ///< newest first

    int liveCount() const;
    bool operator==(const Section &) const = default;
};

Workspace workspace(const AgentSession &card, const QString &home);

/// Leaves out the cards of other agents. A sub-agent joins the workspace of its topmost parent in `context`.
QList<Group> grouped(const QList<AgentSession> &cards, const QList<AgentSession> &context, const QString &home);

/// The sessions by category; no section is empty.
QList<Section> sections(const QList<AgentSession> &cards);

} // namespace VelmoraBotGroupingPolicy
