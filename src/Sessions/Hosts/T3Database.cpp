/*
 * Finds the SQLite file of T3 Code and prepares the three queries that its readers run against it.
 * Which layout applies is settled once, from the file name, and kept with the open database. Each
 * query has an old and a new wording whose columns come in the same order, so a reader needs no
 * knowledge of the layout; a change to one wording has to be made in the other, too. Only the old
 * list of threads is put together at run time, since its activity time depends on the columns that
 * the messages table has.
 */
#include "Sessions/Hosts/T3Database.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

// The leading slash lets the test in open() match the whole file name and not just the end of a
// longer one.
constexpr auto newFile = "/statev2.sqlite"_L1;

// Stops where the activity expression belongs: threads() puts messageActivityExpression() between
// this and oldThreadsEnd. An empty worktree path counts as none, so the project's root takes its
// place.
constexpr QStringView oldThreadsStart =
    u"SELECT t.thread_id, t.title, COALESCE(NULLIF(t.worktree_path, ''), p.workspace_root),\n"
    "       t.branch, t.model_selection_json, ";
// CASE takes the first branch that holds, so a thread with an open approval is 'waiting' even
// while its turn runs. The LEFT JOIN keeps threads that have no session row; their status columns
// are NULL, which leads to 'idle' unless something is pending.
constexpr QStringView oldThreadsEnd =
    u" AS activity_at,\n"
    "       CASE WHEN t.pending_approval_count > 0 OR t.pending_user_input_count > 0 THEN 'waiting'\n"
    "            WHEN s.active_turn_id IS NOT NULL AND s.status = 'running' THEN 'running'\n"
    "            ELSE 'idle' END\n"
    "FROM projection_threads t JOIN projection_projects p ON p.project_id = t.project_id\n"
    "LEFT JOIN projection_thread_sessions s ON s.thread_id = t.thread_id\n"
    "WHERE t.deleted_at IS NULL AND t.archived_at IS NULL AND t.settled_at IS NULL AND p.deleted_at IS NULL\n"
    "ORDER BY activity_at DESC, t.thread_id ASC LIMIT 32";
// MAX over no messages gives NULL, and COALESCE then falls back to the thread's own time.
constexpr QStringView oldActivityEnd = u") FROM projection_thread_messages m\n"
                                       "          WHERE m.thread_id = t.thread_id AND m.role IN ('user', 'assistant')\n"
                                       "            AND length(trim(m.text)) > 0), t.updated_at)";
constexpr QStringView oldMessages = u"SELECT role, substr(text, 1, 2400) FROM projection_thread_messages\n"
                                    "WHERE thread_id = ? AND role IN ('user', 'assistant') AND length(trim(text)) > 0\n"
                                    "ORDER BY created_at DESC, message_id DESC LIMIT 24";
// Unlike the list, this leaves archived and settled threads in, so a card listed a moment ago can
// still be resolved.
constexpr QStringView oldThread = u"SELECT t.title, p.title, t.branch FROM projection_threads t\n"
                                  "JOIN projection_projects p ON p.project_id = t.project_id\n"
                                  "WHERE t.thread_id = ? AND t.deleted_at IS NULL AND p.deleted_at IS NULL";
// The operator ->> gives plain text, and NULL for a missing key or a JSON null, so an unset
// settledAt passes; -> keeps the model selection as JSON. A run in status 'waiting' counts as
// 'running' here: only a pending request makes the thread 'waiting'.
constexpr QStringView newThreads =
    u"SELECT t.thread_id, t.title, COALESCE(NULLIF(t.payload_json ->> '$.worktreePath', ''), p.workspace_root),\n"
    "  t.payload_json ->> '$.branch', t.payload_json -> '$.modelSelection',\n"
    "  COALESCE((SELECT m.updated_at FROM orchestration_v2_projection_messages m\n"
    "            WHERE m.thread_id = t.thread_id AND m.role IN ('user', 'assistant')\n"
    "            ORDER BY m.created_at DESC LIMIT 1), t.updated_at) AS activity_at,\n"
    "  CASE WHEN EXISTS (SELECT 1 FROM orchestration_v2_projection_runtime_requests q\n"
    "                    WHERE q.thread_id = t.thread_id AND q.status = 'pending') THEN 'waiting'\n"
    "       WHEN EXISTS (SELECT 1 FROM orchestration_v2_projection_runs r WHERE r.thread_id = t.thread_id\n"
    "                    AND r.status IN ('preparing', 'starting', 'running', 'waiting')) THEN 'running'\n"
    "       ELSE 'idle' END\n"
    "FROM orchestration_v2_projection_threads t JOIN projection_projects p USING (project_id)\n"
    "WHERE t.deleted_at IS NULL AND t.archived_at IS NULL AND p.deleted_at IS NULL AND t.payload_json ->> '$.settledAt' IS NULL\n"
    "ORDER BY activity_at DESC, t.thread_id LIMIT 32";
constexpr QStringView newMessages =
    u"SELECT role, substr(payload_json ->> '$.text', 1, 2400) FROM orchestration_v2_projection_messages\n"
    "WHERE thread_id = ? AND role IN ('user', 'assistant') AND length(trim(payload_json ->> '$.text')) > 0\n"
    "ORDER BY created_at DESC, message_id DESC LIMIT 24";
constexpr QStringView newThread =
    u"SELECT t.title, p.title, t.payload_json ->> '$.branch' FROM orchestration_v2_projection_threads t\n"
    "JOIN projection_projects p USING (project_id)\n"
    "WHERE t.thread_id = ? AND t.deleted_at IS NULL AND p.deleted_at IS NULL";

QString T3Database::path(const QString &home)
{
    const QString folder = home + "/.t3/userdata"_L1;
    return folder + (QFileInfo::exists(folder + newFile) ? newFile : "/state.sqlite"_L1);
}

std::optional<T3Database> T3Database::open(const QString &path)
{
    if (!QFileInfo::exists(path)) // most machines have no T3 Code, and each scan asks
        return {};
    auto database = Database::open(path);
    if (!database)
        return {};
    return T3Database(*std::move(database), path.endsWith(newFile));
}

T3Database::Query T3Database::threads() const
{
    return m_database.prepare(m_isNewLayout ? newThreads.toString()
                                            : oldThreadsStart.toString() + messageActivityExpression()
                                      + oldThreadsEnd.toString());
}

T3Database::Query T3Database::messages() const
{
    return m_database.prepare((m_isNewLayout ? newMessages : oldMessages).toString());
}

T3Database::Query T3Database::thread() const
{
    return m_database.prepare((m_isNewLayout ? newThread : oldThread).toString());
}

// Asks the table for its columns first, because a statement that names a missing column cannot be
// prepared, and the whole list of threads would be lost with it.
QString T3Database::messageActivityExpression() const
{
    QStringList columns;
    // Column 1 of table_info is the column's name. If the query fails, the list stays empty and
    // the loop below settles for the thread's own time.
    if (const Query query = m_database.prepare(u"PRAGMA table_info(projection_thread_messages)"_s)) {
        if (const auto names = query->rows({}, [](const Database::Row &row) { return row.text(1); }))
            columns = *names;
    }
    for (const auto needed : {"thread_id"_L1, "role"_L1, "text"_L1, "created_at"_L1}) {
        if (!columns.contains(needed))
            return u"t.updated_at"_s;
    }
    const auto time =
        columns.contains("updated_at"_L1) ? "COALESCE(NULLIF(m.updated_at, ''), m.created_at)"_L1 : "m.created_at"_L1;
    // The opening brackets of COALESCE, the subquery and MAX are closed by oldActivityEnd.
    return "COALESCE((SELECT MAX("_L1 + time + oldActivityEnd.toString();
}
