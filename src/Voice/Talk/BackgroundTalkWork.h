#pragma once

#include "Platform/Cases.h"
#include "Platform/Published.h"

#include <QCoroTask>
#include <QDateTime>

#include <functional>

/// A task for a coding agent that a talk turn has left to run by itself.
struct BackgroundTalkJob
{
    enum class Status { Queued, Running, Done, Failed, Dropped, Cancelled };

    QString id;
    QString tool;
    QString task;
    std::optional<QString> cwd;
    Status status = Status::Queued;
    QDateTime createdAt;
    QString resultPreview;
    bool delivered = false;

    bool operator==(const BackgroundTalkJob &) const = default;
};
CASES(BackgroundTalkJob::Status, {Queued, u"queued"}, {Running, u"running"}, {Done, u"done"}, {Failed, u"failed"},
      {Dropped, u"dropped"}, {Cancelled, u"cancelled"})

/// The tasks that talk turns have left to run. Nothing adds one yet.
class BackgroundTalkWork : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<BackgroundTalkJob>, jobs, setJobs)

public:
    static BackgroundTalkWork &shared();

    /// The jobs that are queued or running.
    QList<BackgroundTalkJob> active() const;

    std::function<QCoro::Task<QString>(BackgroundTalkJob)> runner; ///< answers with the job's result line
    std::function<void(const BackgroundTalkJob &)> onFinished;
};
