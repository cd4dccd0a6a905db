/*
 * Tells which sessions sit in a folder with uncommitted changes by running "git status" there.
 * Each folder goes through a cache of recent answers first, then through a cheap search for
 * ".git", and only then to a child process with a time limit. Failure at any of these steps reads
 * as clean.
 */
#include "Sessions/Projects/GitDirtyReader.h"

#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Safety/GuardedGit.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr int foldersSearched = 12;
constexpr qint64 freshSeconds = 45;
constexpr auto probeLimit = 1200ms;

static bool isInWorkTree(QString folder)
{
    for (int level = 0; level < foldersSearched && !folder.isEmpty(); ++level, folder = Paths::parent(folder)) {
        if (FileStamp::of(folder + "/.git"_L1))
            return true;
    }
    return false;
}

static bool probe(const QString &folder, const std::stop_token &stop)
{
    if (!isInWorkTree(folder))
        return false;
    const auto git = GuardedGit::in(folder, {}, probeLimit, stop);
    if (!git)
        return false;
    // -uno leaves out untracked files, and --porcelain prints nothing for an unchanged tree, so
    // any output at all means dirty. That is also why a small part of the output is enough.
    ChildProcess::Command status = git->command({u"status"_s, u"--porcelain"_s, u"-uno"_s});
    status.limit = probeLimit;
    status.keptOutput = 4096;
    const auto finished = ChildProcess::runBlocking(status, stop);
    return finished && finished->exitCode == 0 && !finished->output.trimmed().isEmpty();
}

GitDirtyReader &GitDirtyReader::shared()
{
    return Platform::current().shared<GitDirtyReader>();
}

QSet<QString> GitDirtyReader::dirtyIDs(const QList<AgentSession> &sessions, const QDateTime &now, const QString &home,
                                       const std::stop_token &stop)
{
    QSet<QString> ids;
    for (const AgentSession &session : sessions) {
        if (!stop.stop_requested() && isDirty(Paths::standardized(session.cwd, home), now, stop))
            ids << session.id;
    }
    return ids;
}

bool GitDirtyReader::isDirty(const QString &folder, const QDateTime &now, const std::stop_token &stop)
{
    // An answer stored at 12:00:00 serves until just before 12:00:45. The test against known->at
    // drops answers from the future, which a clock set back would otherwise keep alive.
    if (const auto known = m_answers.find(folder); known && now >= known->at && now < known->at.addSecs(freshSeconds))
        return known->isDirty;
    const bool isDirty = probe(folder, stop);
    // A probe that was stopped returns false without having asked, and storing that would show the
    // folder as clean for 45 seconds.
    if (!stop.stop_requested())
        m_answers.store(folder, {now, isDirty});
    return isDirty;
}
