/*
 * Removes cards of Codex processes that have only a process behind them when an ancestor has such
 * a card for the same folder. A first pass files the folders of these bare cards by PID, and a
 * second walks up from each through `parentPID`. As `folders` is complete before the removal and
 * does not shrink with it, a chain of three bare processes in one folder leaves only the topmost.
 */
#include "Sessions/Agents/Codex/SessionProcessDeduplication.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

#include <QMultiHash>

using namespace Qt::StringLiterals;

static bool isBareCodexProcess(const AgentSession &card)
{
    return card.source == "codex"_L1 && card.cliPid && !card.transcriptPath && card.recentMessages.isEmpty()
        && !card.isSubagent()
        && card.subtitleText().startsWith(CLIAgentSessions::processSubtitlePrefix(LiveAgentKind::Codex));
}

QList<AgentSession> SessionProcessDeduplication::deduplicated(QList<AgentSession> cards,
                                                              const std::function<int(int)> &parentPID,
                                                              const QString &home)
{
    QMultiHash<int, QString> folders;
    for (const AgentSession &card : std::as_const(cards)) {
        if (isBareCodexProcess(card))
            folders.insert(*card.cliPid, Paths::standardized(card.cwd, home));
    }

    QHash<int, int> parents;
    const auto hasAncestorIn = [&](int pid, const QString &folder) {
        QSet visited{pid};
        for (int step = 0; step < 32; ++step) {
            if (!parents.contains(pid))
                parents.insert(pid, parentPID(pid));
            pid = parents.value(pid);
            // PIDs below 2 end the walk: 0 means no parent, and 1 is the root of the process tree.
            if (pid < 2 || visited.contains(pid))
                return false;
            if (folders.contains(pid, folder))
                return true;
            visited << pid;
        }
        return false;
    };
    cards.removeIf([&](const AgentSession &card) {
        return isBareCodexProcess(card) && hasAncestorIn(*card.cliPid, Paths::standardized(card.cwd, home));
    });
    return cards;
}
