#pragma once

#include <QDateTime>
#include <QStringList>

/// OpenCode's database doesn't say which process has which session. Its log does, by naming each run of the program.
namespace OpencodeLog {

struct Run
{
    QDateTime begunAt;
    QString directory;
    QStringList sessionIds; ///< those it has worked on, the latest first
};

/// The runs that began in the last stretch of the log, the oldest first.
QList<Run> runs(const QString &path);

} // namespace OpencodeLog
