#include "Sessions/Discovery/Opencode/OpencodeScanner.h"

#include "Sessions/CardWorthinessPolicy.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/ProjectFolders.h"

using namespace Qt::StringLiterals;

static QString opencodeDBPath(const ScanContext &scan)
{
    const QString folder = scan.toolFolder(u"XDG_DATA_HOME"_s, u"/.local/share"_s) + "/opencode/"_L1;
    const QString chosen = ProjectFolders::expandHomeEnv(scan.environment.value(u"OPENCODE_DB"_s), scan.home);
    if (chosen.startsWith(u'/'))
        return chosen;
    return folder + (chosen.isEmpty() ? u"opencode.db"_s : chosen);
}

static QList<OpencodeSessionRow> rowsOf(const ScanContext &scan)
{
    QList<OpencodeSessionRow> rows = scan.caches.opencode.opencodeRows(opencodeDBPath(scan), scan.now);
    rows.removeIf([](const OpencodeSessionRow &row) { return row.id.isEmpty() || row.directory.isEmpty(); });
    return rows;
}

static QList<AgentSession> cardsOf(const ScanContext &scan, const QList<OpencodeSessionRow> &rows)
{
    const auto messages = scan.caches.opencode.readOpencodeRecentMessages(opencodeDBPath(scan), rows);
    QList<AgentSession> cards;
    for (const OpencodeSessionRow &row : rows) {
        AgentSession card{.id = "opencode:"_L1 + row.id,
                          .source = u"opencode"_s,
                          .cwd = row.directory,
                          .projectName = scan.displayProjectName(row.directory),
                          .model = row.model,
                          .recentMessages = messages[cards.size()],
                          .lastActivity = row.lastActivity(),
                          .transcriptPath = "opencode-db://"_L1 + row.id,
                          .subtitle = OpencodeScanner::cleanOpencodeTitle(row.title)};
        if (!row.parentId.isEmpty())
            card.parentSessionId = "opencode:"_L1 + row.parentId;
        scan.readBranch(card);
        cards << card;
    }
    return cards;
}

QList<AgentSession> OpencodeScanner::findOpencodeSessionsFromDB(const ScanContext &scan)
{
    QList<OpencodeSessionRow> rows = rowsOf(scan);
    rows.removeIf([&](const OpencodeSessionRow &row) {
        return !scan.isRecent(row.lastActivity()) || ProjectFolders::isAgentConfigCwd(row.directory, scan.home);
    });
    return CardWorthinessPolicy::filterIslandWorthy(cardsOf(scan, rows), scan.home);
}

std::optional<AgentSession> OpencodeScanner::latestSessionIn(const ScanContext &scan, const QString &cwd)
{
    for (const OpencodeSessionRow &row : rowsOf(scan)) {
        if (row.directory == cwd && row.parentId.isEmpty())
            return cardsOf(scan, {row}).constFirst();
    }
    return std::nullopt;
}

std::optional<QString> OpencodeScanner::cleanOpencodeTitle(const QString &title)
{
    QString trimmed = title.trimmed();
    for (const QLatin1StringView placeholder : {"New session"_L1, "New chat"_L1, "Child session - "_L1}) {
        if (trimmed.startsWith(placeholder))
            return std::nullopt;
    }
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}
