#pragma once

#include "Platform/Field.h"

#include <QDateTime>

/// A delegated run, or one of its steps.
struct SessionTrackerNode
{
    Q_GADGET

public:
    enum class NodeStatus { Running, Done, Error, Idle, Processing };
    Q_ENUM(NodeStatus)

    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(NodeStatus, status)
    FIELD(bool, isRoot)

    bool operator==(const SessionTrackerNode &) const = default;
};

/// A delegated run as the island shows it.
struct SessionTrackerSnapshot
{
    Q_GADGET
    Q_PROPERTY(QList<SessionTrackerNode> agents READ agents CONSTANT)
    Q_PROPERTY(int runningCount READ runningCount CONSTANT)
    FIELD(QString, runId)
    FIELD(QString, project)
    FIELD(QString, task)
    FIELD(QList<SessionTrackerNode>, nodes) ///< the root first
    FIELD(QDateTime, updatedAt)

    bool operator==(const SessionTrackerSnapshot &) const = default;

    QList<SessionTrackerNode> agents() const;
    int runningCount() const;
};

namespace SessionTrackerBoard {

struct SubRun
{
    QString name;
    QString detail;
    QString status; ///< a free word, such as "running" or "done"
};

/// The root has the persona's name, from the settings.
SessionTrackerSnapshot graph(const QString &runId, const QString &project, const QString &task,
                             const QList<SubRun> &subs);

} // namespace SessionTrackerBoard
