/*
 * Supplies one table of functions through which the program deals with OpenCode agents. Two of
 * them judge the terminal: one reads the draft out of the prompt box, the other holds input back
 * while the program may still be loading. Two more query the agent's SQLite database through a
 * shared helper, which opens it for each question and turns a failure into an empty list. Scanning
 * and cards are left to OpencodeScanner.
 */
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
    // The search runs backwards from the cursor, so the nearest bar at or left of it sets the
    // column that the other rows must share.
    const qsizetype column = screen.rows.value(screen.cursorRow).lastIndexOf(bar, screen.cursorColumn);
    if (column < 0)
        return AgentPrompt();
    // A row outside the screen gives an empty string and so is not in the box, which ends both
    // loops below.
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
    // The foot must stand in the bar's column on the row just below the box. takeLast() needs a
    // row to take and also removes the mode's name, so the order of these tests matters: "fix it"
    // above "Build" leaves "fix it" as the text.
    if (screen.rows.value(end).mid(column, 1) != foot || rows.isEmpty() || rows.takeLast() == "Shell"_L1)
        return AgentPrompt();
    const QString text = rows.join(u'\n');
    // The hint shown in an empty box is not something the user typed.
    return AgentPrompt{text.startsWith("Ask anything"_L1) ? QString() : text};
}

/// OpenCode drops what it reads until it has set its title, which takes long on a busy machine.
static std::optional<QString> obstacle(const AgentReadinessPolicy::Sighting &sighting, const QDateTime &now)
{
    // In seconds: an untitled agent that started at 10:00:00 is held back until 10:00:40, unless
    // it has already worked.
    constexpr qint64 longestStart = 40;
    const bool mayBeLoading = !AgentReadinessPolicy::hasWorked(sighting)
        && !Text::containsAny(sighting.tabTitle, {u"OpenCode", u"OC | "})
        && sighting.startedAt.addSecs(longestStart) > now;
    // A usual obstacle takes precedence; the loading time counts only where there is none.
    const auto usual = AgentReadinessPolicy::usualObstacle(sighting, now);
    return usual || !mayBeLoading ? usual : std::optional(AgentReadinessPolicy::justStarted);
}

/// What the agent's database answers; nothing if it can't be read.
template<typename Read, typename Item = std::invoke_result_t<Read, const Database::Row &>>
static QList<Item> rowsOf(const AgentSession &agent, const QString &sql, const QList<Database::Value> &values,
                          Read read)
{
    // The agent's own environment decides where its database lies; ours stands in if that can't be
    // had.
    const Platform &platform = Platform::current();
    const auto environment = AgentPlaces::environmentOf(agent.cliPidOrZero(), *platform.processes)
                                 .value_or(QProcessEnvironment::systemEnvironment());
    const auto database = Database::open(OpencodeScanner::databasePath(platform.folders.home, environment));
    const auto query = database ? database->prepare(sql) : database.error();
    const auto rows = query ? query->rows(values, read) : query.error();
    return rows ? *rows : QList<Item>();
}

/// A card knows the last lines, but not when they were said.
static QList<DayRecapPolicy::TimedLine> linesIn(const Conversation::Span &span, const AgentSession &card,
                                                qsizetype limit)
{
    // Newest first, so that the limit cuts off the oldest lines; the result is turned round at the
    // end. The span includes its start but not its end.
    const QString newestFirst = uR"(
        SELECT json_extract(m.data, '$.role'), json_extract(p.data, '$.text'), m.time_created
        FROM message m
        JOIN part p ON p.message_id = m.id
        WHERE m.session_id = ?1 AND m.time_created >= ?2 AND m.time_created < ?3
            AND json_extract(p.data, '$.type') = 'text' AND json_extract(p.data, '$.synthetic') IS NOT 1
        ORDER BY m.time_created DESC, p.rowid DESC
        LIMIT ?4)"_s;
    // A card's id has a prefix that the database doesn't know: "opencode:ses_1" is looked up as
    // "ses_1".
    const auto lines =
        rowsOf(card, newestFirst,
               {card.id.section(u':', -1), span.start.toMSecsSinceEpoch(), span.end.toMSecsSinceEpoch(), qint64(limit)},
               [](const Database::Row &row) {
                   return DayRecapPolicy::TimedLine{row.text(0) == "user"_L1, row.text(1),
                                                    QDateTime::fromMSecsSinceEpoch(row.integer(2), Qt::UTC)};
               });
    return {lines.crbegin(), lines.crend()};
}

// Looks for the mark in the 500 newest parts of all sessions. A hit gives an empty string, and no
// hit gives nothing, as does a database that can't be read.
static std::optional<QString> writtenSince(const AgentSession &agent, const QString &mark)
{
    const QString latest = u"SELECT 1 FROM (SELECT data FROM part ORDER BY id DESC LIMIT 500) WHERE instr(data, ?)"_s;
    const auto found = rowsOf(agent, latest, {mark}, [](const Database::Row &) { return true; });
    return found.isEmpty() ? std::nullopt : std::optional(QString());
}

constinit const AgentDriver AgentDrivers::openCode{
    .scanners = {CLIAgentSessions::findAllCLIAgentSessions, OpencodeScanner::findOpencodeSessionsFromDB},
    .cardsOf = OpencodeScanner::runningCards,
    .linesIn = linesIn,
    .promptOn = promptOn,
    .obstacle = obstacle,
    .writtenSince = writtenSince,
    .keysToStop = 2,
    .returnApproves = true,
};
