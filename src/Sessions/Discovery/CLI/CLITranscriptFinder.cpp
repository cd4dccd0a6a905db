#include "Sessions/Discovery/CLI/CLITranscriptFinder.h"

#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;
using CLITranscriptFinder::Found;
using Role = CLIAgentProcess::Role;

/// Of all days: a session that is taken up again stays in the folder of its first.
static QList<StampedFile> codexRollouts(const ScanContext &scan)
{
    QList<StampedFile> level = StampedFile::list(scan.toolFolder(u"CODEX_HOME"_s, u"/.codex"_s) + "/sessions"_L1);
    for (const auto suffix : {""_L1, ""_L1, ".jsonl"_L1}) { // months, days, files
        for (const StampedFile &folder : std::exchange(level, {}))
            level << scan.list(folder, suffix);
    }
    return level;
}

static QList<StampedFile> piSessions(const QString &cwd, const ScanContext &scan)
{
    const QString variable = u"PI_CODING_AGENT_SESSION_DIR"_s;
    if (!scan.environment.value(variable).trimmed().isEmpty())
        return StampedFile::list(scan.toolFolder(variable, {}), ".jsonl"_L1);
    const QString root = scan.toolFolder(u"PI_CODING_AGENT_DIR"_s, u"/.pi/agent"_s);
    return StampedFile::list(u"%1/sessions/--%2--"_s.arg(root, cwd.mid(1).replace(u'/', u'-')), ".jsonl"_L1);
}

/// The sessions of its folder that were written while it ran, the newest first.
static QList<Found> possibleOf(const CLIAgentProcess &process, const QList<StampedFile> &files, const ScanContext &scan)
{
    const auto read = process.kind == LiveAgentKind::Codex ? CLITranscript::ofCodex : CLITranscript::ofPi;
    QList<Found> possible;
    for (const StampedFile &file : files) {
        if (!Transcripts::mayBelongToProcess(file.stamp, process.startedAt))
            continue;
        if (const CLITranscript transcript = scan.caches.cliTranscripts.get(file, read); transcript.cwd == process.cwd)
            possible << Found{file, transcript};
    }
    std::ranges::sort(possible, std::greater(),
                      [](const Found &found) { return found.file.stamp.modifiedNanoseconds; });
    return possible;
}

QHash<int, Found> CLITranscriptFinder::find(QList<CLIAgentProcess> processes, const ScanContext &scan)
{
    processes.removeIf([](const CLIAgentProcess &process) {
        return !process.startedAt || process.role == Role::Server
            || (process.kind != LiveAgentKind::Codex && process.kind != LiveAgentKind::Pi);
    });
    std::ranges::sort(processes, std::greater(), [](const CLIAgentProcess &process) { return *process.startedAt; });

    std::optional<QList<StampedFile>> rollouts;
    QHash<int, QList<Found>> possible;
    for (const CLIAgentProcess &process : std::as_const(processes)) {
        const bool isCodex = process.kind == LiveAgentKind::Codex;
        if (isCodex && !rollouts)
            rollouts = codexRollouts(scan);
        possible[process.pid] = possibleOf(process, isCodex ? *rollouts : piSessions(process.cwd, scan), scan);
    }

    // First each takes a session that began after it, the youngest process first; only then one that it took up again.
    QHash<int, Found> assigned;
    QSet<QString> taken;
    for (const bool mayBeResumed : {false, true}) {
        for (const CLIAgentProcess &process : std::as_const(processes)) {
            if (mayBeResumed && process.role == Role::Helper)
                continue;
            for (const Found &found : possible.value(process.pid)) {
                const bool isOwn = found.transcript.begunAt >= process.startedAt->addSecs(-1);
                if ((isOwn || mayBeResumed) && !assigned.contains(process.pid) && !taken.contains(found.file.path)) {
                    assigned.insert(process.pid, found);
                    taken << found.file.path;
                }
            }
        }
    }
    return assigned;
}
