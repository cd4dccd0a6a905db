#pragma once

#include "Sessions/Grouping/SessionGroup.h"

/// Cards by project: by folder where that is one of a project, else by name, else each alone.
namespace ProjectSessionGroupPolicy {

struct Cluster
{
    QString key;
    QString label;
    std::optional<QString> pathSubtitle;
    QList<AgentSession> sessions; ///< newest first

    bool operator==(const Cluster &) const = default;
};

QString key(const AgentSession &card, const QString &home);
QString label(const AgentSession &card, const QString &home);
/// "~/code/app".
std::optional<QString> pathSubtitle(const AgentSession &card, const QString &home);

QList<SessionGroup> grouped(const QList<AgentSession> &cards, const QString &home);
QList<Cluster> clusters(const QList<AgentSession> &cards, const QString &home);

} // namespace ProjectSessionGroupPolicy
