#include "Platform/Platform.h"
#include "Platform/Storage/Database.h"
#include "Platform/Text.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Opencode/OpencodeScanner.h"

using namespace Qt::StringLiterals;

/// OpenCode draws a bar to the left of its prompt, and the name of the mode below the text.
static std::optional<AgentPrompt> promptOn(const TerminalScreen &screen)
{
    constexpr QChar bar(u'┃'), foot(u'╹');
    const qsizetype column = screen.rows.value(screen.cursorRow).lastIndexOf(bar, screen.cursorColumn);
    if (column < 0)
        return AgentPrompt();
    const auto isInBox = [&](int row) { // the list of commands above it has a bar on both sides
        const QString line = screen.rows.value(row);
        return line.mid(column, 1) == bar && line.lastIndexOf(bar) == column;
    };
    int first = screen.cursorRow, end = screen.cursorRow;
    while (isInBox(first - 1))
        --first;
    while (isInBox(end))
        ++end;
    QStringList rows;
    for (int row = first; row < end; ++row)
        rows << screen.rows[row].mid(column + 1).trimmed();
    rows.removeAll(QString());
    if (screen.rows.value(end).mid(column, 1) != foot || rows.isEmpty() || rows.takeLast() == "Shell"_L1)
        return AgentPrompt();
    const QString text = rows.join(u'\n');
    return AgentPrompt{text.startsWith("Ask anything"_L1) ? QString() : text};
}

/// OpenCode drops what it reads until it has set its title, which takes long on a busy machine.
static std::optional<QString> obstacle(const AgentReadinessPolicy::Sighting &sighting, const QDateTime &now)
{
    constexpr qint64 longestStart = 40;
    const bool mayBeLoading = !AgentReadinessPolicy::hasWorked(sighting)
        && !Text::startsWithAny(sighting.tabTitle, {u"OpenCode", u"OC | "})
        && sighting.startedAt.addSecs(longestStart) > now;
    const auto usual = AgentReadinessPolicy::usualObstacle(sighting, now);
    return usual || !mayBeLoading ? usual : std::optional(AgentReadinessPolicy::justStarted);
}

static std::optional<QString> writtenSince(const AgentSession &agent, const QString &mark)
{
    const Platform &platform = Platform::current();
    const auto environment = AgentPlaces::environmentOf(agent.cliPidOrZero(), *platform.processes)
                                 .value_or(QProcessEnvironment::systemEnvironment());
    const auto database = Database::open(OpencodeScanner::databasePath(platform.folders.home, environment));
    const QString latest = u"SELECT 1 FROM (SELECT data FROM part ORDER BY id DESC LIMIT 500) WHERE instr(data, ?)"_s;
    const auto query = database ? database->prepare(latest) : database.error();
    const auto found = query ? query->rows({mark}, [](const Database::Row &) { return true; }) : query.error();
    return found && !found->isEmpty() ? std::optional(QString()) : std::nullopt;
}

constinit const AgentDriver AgentDrivers::openCode{
    .scanners = {CLIAgentSessions::findAllCLIAgentSessions, OpencodeScanner::findOpencodeSessionsFromDB},
    .cardsOf = OpencodeScanner::runningCards,
    .promptOn = promptOn,
    .obstacle = obstacle,
    .writtenSince = writtenSince,
};
