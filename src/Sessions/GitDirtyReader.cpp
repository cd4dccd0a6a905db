/*
 * Finds the sessions whose folder has uncommitted changes to tracked files. dirtyIDs() asks
 * isDirty() for each folder, which runs git only if no answer younger than 45 seconds is stored,
 * so sessions that share a folder share one run.
 */
#include "Sessions/GitDirtyReader.h"

#include "Platform/ChildProcess.h"
#include "Platform/FileStamp.h"
#include "Platform/Paths.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr int foldersSearched = 12;
constexpr qint64 freshSeconds = 45;

static bool isInWorkTree(QString folder)
{
    // Looks at the folder itself and at up to eleven above it, which spares starting git outside a
    // repository.
    for (int level = 0; level < foldersSearched && !folder.isEmpty(); ++level, folder = Paths::parent(folder)) {
        if (FileStamp::of(folder + "/.git"_L1))
            return true;
    }
    return false;
}

static bool probe(const QString &folder)
{
    if (!isInWorkTree(folder))
        return false;
    QProcessEnvironment environment;
    // Keeps git status from taking the index lock for its refresh, which could get in the way of a
    // git command running at the same time.
    environment.insert(u"GIT_OPTIONAL_LOCKS"_s, u"0"_s);
    // A repository's own settings could name a program to run as its monitor.
    const auto git = ChildProcess::runBlocking(
        {.program = u"/usr/bin/git"_s,
         .arguments = {u"-c"_s, u"core.fsmonitor=false"_s, u"-C"_s, folder, u"status"_s, u"--porcelain"_s, u"-uno"_s},
         .environment = environment,
         .limit = 1200ms,
         .keptOutput = 4096});
    // A timeout or an error counts as not dirty, and that answer is stored like any other.
    return git && git->exitCode == 0 && !git->output.trimmed().isEmpty();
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
        // After a stop the remaining sessions are skipped, so the set may be incomplete.
        if (!stop.stop_requested() && isDirty(Paths::standardized(session.cwd, home), now))
            ids << session.id;
    }
    return ids;
}

bool GitDirtyReader::isDirty(const QString &folder, const QDateTime &now)
{
    if (const auto known = m_answers.find(folder); known && now < known->at.addSecs(freshSeconds))
        return known->isDirty;
    const bool isDirty = probe(folder);
    m_answers.store(folder, {now, isDirty});
    return isDirty;
}
