/*
 * Reads the newest sessions of an OpenCode database with their latest messages, and caches both.
 * Rows are kept per database path and reused while they are young or the files are unchanged.
 * Messages are kept per session and queried again when the row's update time differs from the
 * stored one, so rows have to be read first. If a query fails, the last known result is returned,
 * and cards don't vanish while the database is unreadable.
 */
#include "Sessions/Agents/Opencode/OpencodeStore.h"

#include "Platform/Json.h"
#include "Platform/Storage/Database.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Discovery/Transcripts.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// Applied to the session table itself, ordered by its own update time, before the times of
// messages are considered.
constexpr qint64 rowLimit = 40;
constexpr qint64 rowLifeMilliseconds = 4000;

// A session's own time stands still while an answer is written, and when it fails; those of its newest messages and their
// parts do not. The numbers of `turn` are those of `OpencodeSessionRow::Turn`.
constexpr auto sessionQuery = R"(
    SELECT id, title, directory, model,
           max(time_updated, ifnull((SELECT max(max(m.time_updated, ifnull(
               (SELECT max(p.time_updated) FROM part p WHERE p.message_id = m.id), 0)))
               FROM (SELECT * FROM message WHERE session_id = s.id ORDER BY time_created DESC LIMIT 3) m), 0)) AS updated,
           parent_id, time_created,
           (SELECT CASE WHEN json_extract(m.data, '$.time.completed') IS NOT NULL THEN 0 ELSE ifnull(
                (SELECT max(CASE WHEN json_extract(p.data, '$.state.metadata') IS NOT NULL THEN 2
                                 WHEN json_extract(p.data, '$.tool') IN ('edit', 'write', 'apply_patch', 'read') THEN 3
                                 WHEN json_extract(p.data, '$.tool') = 'bash' THEN 4 ELSE 2 END)
                 FROM part p WHERE p.message_id = m.id AND json_extract(p.data, '$.state.status') = 'running'), 1) END
            FROM message m WHERE m.session_id = s.id AND json_extract(m.data, '$.role') = 'assistant'
            ORDER BY m.time_created DESC LIMIT 1) AS turn,
           (SELECT json_extract(p.data, '$.state.input.command') FROM part p
            WHERE p.message_id = (SELECT id FROM message
                                  WHERE session_id = s.id AND json_extract(data, '$.role') = 'assistant'
                                  ORDER BY time_created DESC LIMIT 1)
            AND json_extract(p.data, '$.state.status') = 'running' AND json_extract(p.data, '$.state.metadata') IS NULL
            ORDER BY p.rowid LIMIT 1)
    FROM (SELECT * FROM session WHERE time_archived IS NULL ORDER BY time_updated DESC LIMIT ?) s
    ORDER BY updated DESC)"_L1;

// For versions without those columns.
constexpr auto plainSessionQuery = R"(
    SELECT id, title, directory, model, time_updated, NULL, time_updated, 0, NULL
    FROM session
    WHERE time_archived IS NULL
    ORDER BY time_updated DESC
    LIMIT ?)"_L1;

// The join keeps a failed message that has no part to show, so that its error can serve as the
// text. For other types of part the CASE yields NULL and the part is not joined. The limit counts
// parts rather than messages.
constexpr auto messageQuery = R"(
    SELECT json_extract(m.data, '$.role') AS role,
           ifnull(json_extract(p.data, '$.text'), json_extract(m.data, '$.error.data.message')) AS text,
           json_extract(p.data, '$.state.input.questions') AS questions, ifnull(p.id, m.id),
           json_extract(m.data, '$.error.name') <> 'MessageAbortedError' -- which is the user's doing
    FROM message m
    LEFT JOIN part p ON p.message_id = m.id AND CASE json_extract(p.data, '$.type')
        WHEN 'text' THEN json_extract(p.data, '$.synthetic') IS NOT 1 AND json_extract(p.data, '$.ignored') IS NOT 1
        WHEN 'tool' THEN json_extract(p.data, '$.tool') = 'question' AND json_extract(p.data, '$.state.status') = 'running'
        END
    WHERE m.session_id = ?1 AND (p.id IS NOT NULL OR json_extract(m.data, '$.error') IS NOT NULL)
    ORDER BY m.time_created DESC, p.rowid DESC
    LIMIT 24)"_L1;

using Prepared = Result<Database::Query, DatabaseError>;

Prepared prepare(const QString &path, QLatin1StringView sql)
{
    const auto database = Database::open(path);
    return database ? database->prepare(sql) : database.error();
}

/// The stamps of the database and its write-ahead log, which lies beside the true file; none while they are too fresh.
QList<FileStamp> settledStamps(const QString &path, const QDateTime &now)
{
    const QString file = QFileInfo(path).canonicalFilePath();
    const QList<FileStamp> stamps{FileStamp::of(file).value_or(FileStamp()),
                                  FileStamp::of(file + "-wal"_L1).value_or(FileStamp())};
    const auto hasSettled = [&](const FileStamp &stamp) { return stamp.hasSettled(now); };
    return std::ranges::all_of(stamps, hasSettled) ? stamps : QList<FileStamp>();
}

std::optional<QList<OpencodeSessionRow>> queryOpencodeRows(const QString &path)
{
    // An unknown column makes the preparation fail, which is what selects the plain query. That
    // one returns nine columns in the same order, with a turn of 0 and no parent, so one reader
    // serves both.
    Prepared query = prepare(path, sessionQuery);
    if (!query)
        query = prepare(path, plainSessionQuery);
    if (!query)
        return std::nullopt;
    const auto rows = query->rows({rowLimit}, [](const Database::Row &row) {
        return OpencodeSessionRow{.id = row.text(0),
                                  .title = row.text(1),
                                  .directory = row.text(2),
                                  .model = OpencodeStore::opencodeShortModel(row.text(3)),
                                  .timeUpdated = row.integer(4),
                                  .parentId = row.text(5),
                                  .timeCreated = row.integer(6),
                                  .turn = OpencodeSessionRow::Turn(row.integer(7)),
                                  .command = row.text(8)};
    });
    return rows ? std::optional(*rows) : std::nullopt;
}

SessionChatMessage messageOf(const Database::Row &row)
{
    // Leaves the text empty, by which the caller drops the message.
    if (row.isNull(0))
        return {};
    QStringList questions;
    // Rows without questions yield an empty array and skip the loop.
    for (const QJsonValue &entry : Json::parse(row.text(2).toUtf8()).toArray())
        questions << Transcripts::questionWithChoices(entry);
    const bool isUser = row.text(0) == "user"_L1;
    const QString text = (questions.isEmpty() ? row.text(1) : questions.join(u'\n')).trimmed();
    // An answer may be far longer than a user's line. The failure flag is set only for an error
    // whose name is not that of an abort.
    return {.id = CardDetails::lastingId(row.text(3)),
            .isUser = isUser,
            .text = isUser ? Text::first(text, 280) : Transcripts::shortened(text, 2400),
            .pendingBlockingTool = !questions.isEmpty(),
            .isFailure = row.integer(4) == 1};
}

std::optional<QList<SessionChatMessage>> runOpencodeMessageQuery(const Database::Query &query, const QString &sessionId)
{
    const auto newestFirst = query.rows({sessionId}, messageOf);
    if (!newestFirst)
        return std::nullopt;
    // The query takes the newest rows, and the list is turned round to read from the oldest.
    QList<SessionChatMessage> messages(newestFirst->rbegin(), newestFirst->rend());
    messages.removeIf([](const SessionChatMessage &message) { return message.text.isEmpty(); });
    return messages;
}

} // namespace

QList<OpencodeSessionRow> OpencodeStore::opencodeRows(const QString &databasePath, const QDateTime &now, Force force)
{
    // Held during the query as well, so a second caller waits and then finds the rows just stored.
    const std::lock_guard lock(m_rowsGuard);
    const Rows known = m_rows.value(databasePath);
    // The absolute difference matters when the clock is set back: rows read at 10:00:00 are not
    // young at 09:59:00, but 60000 ms away.
    if (force == Force::No && known.readAt.isValid() && qAbs(known.readAt.msecsTo(now)) < rowLifeMilliseconds)
        return known.rows;
    // Taken before the query, so that a write during it shows up as a change next time. Force
    // skips the age test above but not this one, as unchanged files hold the same rows. Stamps
    // that are too fresh come back empty and never count as equal.
    const QList<FileStamp> stamps = settledStamps(databasePath, now);
    if (!stamps.isEmpty() && stamps == known.stamps)
        return known.rows;
    // A missing file is a valid, empty answer and is stored. A failed query stores nothing, so the
    // next call tries again.
    const auto rows = QFileInfo(databasePath).isFile() ? queryOpencodeRows(databasePath) : QList<OpencodeSessionRow>();
    if (!rows)
        return known.rows;
    m_rows.insert(databasePath, {now, stamps, *rows});
    return *rows;
}

QList<QList<SessionChatMessage>> OpencodeStore::readOpencodeRecentMessages(const QString &databasePath,
                                                                           const QList<OpencodeSessionRow> &rows)
{
    const auto known = [this](const OpencodeSessionRow &row) { return m_messages.find(row.id).value_or(Messages()); };
    const auto hasChanged = [&](const OpencodeSessionRow &row) { return known(row).stamp != row.timeUpdated; };
    // Prepared only if at least one session has changed; otherwise the error value sends each row
    // to its cached lines.
    const Prepared query =
        std::ranges::any_of(rows, hasChanged) ? prepare(databasePath, messageQuery) : DatabaseError();

    QList<QList<SessionChatMessage>> lists;
    for (const OpencodeSessionRow &row : rows) {
        const auto lines = query && hasChanged(row) ? runOpencodeMessageQuery(*query, row.id) : std::nullopt;
        if (lines)
            m_messages.store(row.id, {.stamp = row.timeUpdated, .lines = *lines});
        // After a failure the old lines are used and the old stamp stays, so the session is
        // queried again next time. Each row adds one list, as cardsOf relies on the order.
        lists << lines.value_or(known(row).lines);
    }
    return lists;
}

std::optional<QString> OpencodeStore::opencodeShortModel(const QString &model)
{
    if (model.isEmpty())
        return std::nullopt;
    const QJsonValue object = Json::parse(model.toUtf8());
    const QString id = object["id"_L1].toString();
    // The id goes through once more as plain text: {"id":"x/m-1"} leads to "x/m-1", which is no
    // JSON object and so gives "m-1".
    return id.isEmpty() ? Paths::lastComponent(model) : opencodeShortModel(id);
}
