#pragma once

#include "Sessions/Discovery/Opencode/OpencodeLog.h"
#include "Sessions/Discovery/Opencode/OpencodeStore.h"

#include <QHash>

/// Which OpenCode has which session.
namespace OpencodeOwnership {

struct Process
{
    int pid = 0;
    QString cwd;
    QDateTime startedAt;
    QStringList arguments;
};

/// By process id; no session goes to two, and a fresh process has none. `rows` are the newest first. `runs` are needed
/// only where processes share a folder.
QHash<int, OpencodeSessionRow> assign(QList<Process> processes, QList<OpencodeSessionRow> rows,
                                      QList<OpencodeLog::Run> runs);

} // namespace OpencodeOwnership
