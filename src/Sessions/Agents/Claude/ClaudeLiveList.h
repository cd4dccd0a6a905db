#pragma once

#include <QDateTime>
#include <QList>
#include <QString>

#include <optional>

class Processes;

/// Claude Code says of each of its processes which session it has, and whether that waits: no transcript does.
namespace ClaudeLiveList {

enum class Activity { Unknown, Idle, Busy, Waiting };

struct Entry
{
    int pid = 0;
    QString sessionId;
    QString cwd;
    QString name; ///< if the user gave it one
    bool isInteractive = true;
    Activity activity = Activity::Unknown;
    QDateTime activitySince; ///< long ago if it is not told
    bool wantsApproval = false; ///< that is what it waits for
    bool isPrompted = false; ///< since the process began
    QString jobId = {}; ///< if it goes on in the background
    bool isWatched = true;
    int viewerPid = 0; ///< of the Claude whose terminal shows it then
    QString parkedJobId = {}; ///< the job as which its session went to the background; its process only shows such jobs
    QString formerSessionId = {}; ///< its id before that: until the next prompt, only that one has a transcript
};

/// Without what crashed sessions left behind, and without entries that several processes write: in containers these may
/// have the same id, and nothing tells which of them an entry describes. An entry that names no start counts only for
/// one of `claudePids`.
QList<Entry> read(const QString &claudeFolder, const Processes &processes, const QList<int> &claudePids);

/// Since when a process has been listed without a session: it has only just started, or still shows its first question
/// ("Trust this folder?").
std::optional<QDateTime> sessionlessSince(const QString &claudeFolder, int pid);

} // namespace ClaudeLiveList
