#include "Sessions/Discovery/ScanContext.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Sessions/Projects/ProjectFolders.h"

using namespace Qt::StringLiterals;

/// Most agents share one environment.
static QList<QProcessEnvironment> distinct(const QProcessEnvironment &own, const ProcessTable &table)
{
    QList<QProcessEnvironment> environments{own};
    for (const QProcessEnvironment &each : table.environmentByPid) {
        if (!environments.contains(each))
            environments << each;
    }
    return environments;
}

ScanContext::ScanContext(const Platform &platform, QProcessEnvironment environment, ProcessCache &processCache,
                         DiscoveryCaches &caches, ScanScope scope, ProcessCache::Rebuild rebuild)
    : scope(scope),
      now(platform.clock->now()),
      home(platform.folders.home),
      environment(std::move(environment)),
      processes(processCache.processes()),
      applications(*platform.applications),
      windows(*platform.windows),
      terminals(*platform.terminals),
      caches(caches),
      table(processCache.processTable(rebuild, counters)),
      m_processCache(processCache),
      m_environments(distinct(this->environment, table))
{
}

void ScanContext::keepNewest(QList<StampedFile> &transcripts) const
{
    keepNewest(transcripts, [](const StampedFile &file) { return file.stamp.mtime(); });
}

QList<StampedFile> ScanContext::list(const StampedFile &folder, QLatin1StringView suffix) const
{
    if (!folder.stamp.isFolder)
        return {};
    const QStringList paths =
        folder.stamp.hasSettled(now) ? caches.folderEntries.get(folder, StampedFile::pathsIn) : QStringList();
    if (paths.isEmpty()) // also if the folder could not be opened that time
        return StampedFile::list(folder.path, suffix);
    QList<StampedFile> files;
    for (const QString &path : paths) {
        if (auto file = path.endsWith(suffix) ? StampedFile::at(path) : std::nullopt)
            files << *std::move(file);
    }
    return files;
}

QList<StampedFile> ScanContext::list(const QString &folder, QLatin1StringView suffix) const
{
    const auto found = StampedFile::at(folder);
    return found ? list(*found, suffix) : QList<StampedFile>();
}

QStringList ScanContext::places(const PlaceIn &placeIn) const
{
    QStringList places;
    for (const QProcessEnvironment &each : m_environments)
        places << placeIn(each);
    places.removeDuplicates();
    return places;
}

QStringList ScanContext::agentFolders(LiveAgentKind kind) const
{
    return places([&](const QProcessEnvironment &each) { return CodingAgents::folder(kind, home, each); });
}

QString ScanContext::agentFolder(LiveAgentKind kind, int pid) const
{
    return CodingAgents::folder(kind, home, environmentOf(pid));
}

QString ScanContext::toolFolder(const QString &variable, const QString &belowHome,
                                const QProcessEnvironment &from) const
{
    const QString folder = ProjectFolders::expandHomeEnv(from.value(variable), home);
    return folder.isEmpty() ? home + belowHome : folder;
}

const QList<int> &ScanContext::candidatePids() const
{
    return table.interestingPids.isEmpty() ? table.pids : table.interestingPids;
}

QString ScanContext::executablePath(int pid) const
{
    return table.pathByPid.value(pid);
}

std::optional<QDateTime> ScanContext::startTime(int pid) const
{
    const auto status = processes.status(pid);
    return status && status->startedAt.isValid() ? std::optional(status->startedAt) : std::nullopt;
}

QList<int> ScanContext::pidsSeenSince(const QDateTime &time) const
{
    if (table.builtAt - *table.firstBuiltAt < age(time)) // this program was not there yet
        return table.pids;
    QList<int> pids;
    for (const auto &[pid, seenAt] : table.firstSeenAt.asKeyValueRange()) {
        if (table.builtAt - seenAt <= age(time))
            pids << pid;
    }
    return pids;
}

QString ScanContext::script(int pid) const
{
    const QStringList arguments = cachedProcessArgs(pid);
    for (qsizetype index = 1; index < arguments.size(); ++index) {
        const QString &argument = arguments[index];
        if (argument == "-m"_L1)
            return arguments.value(index + 1).toLower();
        if (Text::isAmong(argument, {u"-c", u"-e", u"-p", u"--eval", u"--print"})) // a program's text follows
            return {};
        if (Text::isAmong(argument, {u"-r", u"--require", u"--import", u"--loader", u"-W", u"-X", u"-C"}))
            ++index;
        else if (!argument.startsWith(u'-') && !(argument == "run"_L1 && index + 1 < arguments.size()))
            return argument.toLower();
    }
    return {};
}

static QStringList inLowerCase(QStringList texts)
{
    for (QString &text : texts)
        text = text.toLower();
    return texts;
}

QList<int> ScanContext::findPids(const QStringList &pathSubstrings, const QStringList &argSubstrings) const
{
    const QStringList pathNeedles = inLowerCase(pathSubstrings);
    const QStringList argNeedles = inLowerCase(argSubstrings);
    QList<int> found;
    for (const int pid : candidatePids()) {
        const QString path = executablePath(pid);
        if (Text::containsAny(path, pathNeedles)) {
            ++counters.pathOnly;
            found << pid;
        } else if (!argNeedles.isEmpty()
                   && Text::containsAny(path, {u"node", u"python", u"ruby", u"deno", u"bun", u"java"})) {
            ++counters.argScan;
            // Node programs write their title over the first argument.
            const QString title = cachedProcessArgs(pid).value(0).toLower();
            if (Text::containsAny(title, argNeedles) || Text::containsAny(script(pid), argNeedles))
                found << pid;
        }
    }
    return found;
}

QString ScanContext::currentFolder(const QString &recorded) const
{
    const auto renamed = caches.renamedFolders.find(recorded);
    return renamed && !FileStamp::of(recorded) ? *renamed : recorded;
}

ProjectNames::Project ScanContext::projectOfFolder(const QString &cwd) const
{
    return m_projects.get(cwd, [&] {
        ProjectNames::Project project = ProjectNames::projectOfFolder(cwd, home);
        project.name = OutsideText::oneLine(project.name);
        return project;
    });
}

QString ScanContext::displayProjectName(const QString &cwd, const QString &sessionDir,
                                        const QString &transcriptPath) const
{
    const ProjectNames::Project project = projectOfFolder(cwd);
    if (!project.folder.isEmpty())
        return project.name;
    QString transcript = transcriptPath;
    if (!sessionDir.isEmpty()) {
        const auto read = [&](const QString &) { return ProjectNames::projectNameFromGrokSummary(sessionDir, home); };
        if (const auto name = caches.projectNames.get(sessionDir + "/summary.json"_L1, read))
            return OutsideText::oneLine(*name);
        if (transcript.isEmpty())
            transcript = sessionDir + "/chat_history.jsonl"_L1;
    }
    return OutsideText::oneLine(projectNameFromTranscriptPaths(transcript).value_or(project.name));
}

std::optional<QString> ScanContext::projectNameFromTranscriptPaths(const QString &transcriptPath) const
{
    return caches.projectNames.get(transcriptPath, [this](const QString &path) {
        return ProjectNames::projectNameFromTranscriptPaths(path, home);
    });
}

void ScanContext::readBranch(AgentSession &card) const
{
    const auto read = [&](const QString &) { return GitBranchReader::read(card.cwd, home); };
    const auto head = m_heads.get(card.cwd, [&] {
        const auto file = StampedFile::at(card.cwd + "/.git/HEAD"_L1); // most sessions work at the top of a repository
        return file ? caches.heads.get(*file, read) : read({});
    });
    card.gitBranch = head ? std::optional(head->branch) : std::nullopt;
    card.gitIsWorktree = head && head->isWorktree;
}
