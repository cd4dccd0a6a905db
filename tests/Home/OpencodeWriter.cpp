#include "Home/OpencodeWriter.h"

#include "Home/MadeUpTranscripts.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

#include <sqlite3.h>

using Doing = MadeUpSession::Doing;

static constexpr const char *schema[] = {
    "PRAGMA journal_mode = WAL",
    "PRAGMA synchronous = OFF",
    "CREATE TABLE IF NOT EXISTS session (id text PRIMARY KEY, parent_id text, directory text NOT NULL, title text NOT NULL, "
    "model text, time_created integer NOT NULL, time_updated integer NOT NULL, time_archived integer)",
    "CREATE TABLE IF NOT EXISTS message (id text PRIMARY KEY, session_id text NOT NULL, time_created integer NOT NULL, "
    "time_updated integer NOT NULL, data text NOT NULL)",
    "CREATE TABLE IF NOT EXISTS part (id text PRIMARY KEY, message_id text NOT NULL, session_id text NOT NULL, "
    "time_created integer NOT NULL, time_updated integer NOT NULL, data text NOT NULL)",
    "CREATE INDEX IF NOT EXISTS message_session_time_created_id_idx ON message (session_id, time_created, id)",
    "CREATE INDEX IF NOT EXISTS part_message_id_id_idx ON part (message_id, id)",
    "CREATE INDEX IF NOT EXISTS part_session_idx ON part (session_id)",
};

/// They ascend, like OpenCode's.
static QByteArray newId(const QByteArray &prefix)
{
    static int count = 0;
    return prefix + QByteArray::number(++count).rightJustified(12, '0') + QUuid::createUuid().toByteArray(QUuid::Id128).first(14);
}

OpencodeWriter::OpencodeWriter(const QString &path)
{
    QDir().mkpath(QFileInfo(path).path());
    sqlite3_open(QFile::encodeName(path).constData(), &m_connection);
    for (const char *statement : schema)
        run(statement);
}

OpencodeWriter::~OpencodeWriter()
{
    sqlite3_close(m_connection);
}

void OpencodeWriter::add(const MadeUpSession &session)
{
    const auto filled = [&](const char *form) { return MadeUpTranscripts::filled(form, session); };
    const QByteArray prompt = filled(R"({"type":"text","text":"$prompt"})");
    const QByteArray opening = R"({"type":"text","text":"I will look at the files."})";
    const QByteArrayList whole = {
        R"({"type":"step-start"})", opening,
        filled(R"({"type":"tool","tool":"bash","state":{"status":"completed","input":{"command":"grep -rn line ."},"output":"$output"}})"),
        filled(R"({"type":"text","text":"$answer"})"), R"({"type":"step-finish","reason":"stop"})"};
    const QByteArray openTool = session.doing == Doing::Waiting
        ? R"({"type":"tool","tool":"question","state":{"status":"running","input":{"questions":[{"question":"Shall I change the tests too?"}]}}})"
        : R"({"type":"tool","tool":"bash","state":{"status":"running","metadata":{"output":""},"input":{"command":"make"}}})";

    run("BEGIN");
    run("INSERT INTO session (id, directory, title, model, time_created, time_updated) VALUES (?1, ?2, ?3, ?4, ?5, ?5)",
        {session.id.toUtf8(), session.folder.toUtf8(), session.title.toUtf8(),
         R"({"id":"anthropic/claude-sonnet-5-5","providerID":"gateway"})", filled("$ms")});
    for (qint64 turnsLeft = session.bytes / whole.join().size(); turnsLeft >= 0; --turnsLeft) {
        const QDateTime time = session.lastActive.addSecs(-60 * turnsLeft);
        const bool isOpen = turnsLeft == 0 && session.doing != Doing::Resting;
        addMessage(session.id, "user", time.addMSecs(-1), {prompt});
        addMessage(session.id, "assistant", time, isOpen ? QByteArrayList{opening, openTool} : whole);
        if (!isOpen)
            run("UPDATE message SET data = json_set(data, '$.time.completed', time_created) WHERE rowid = (SELECT max(rowid) FROM message)");
    }
    run("COMMIT");
}

void OpencodeWriter::addMessage(const QString &sessionId, const QByteArray &role, const QDateTime &time, const QByteArrayList &parts)
{
    const QByteArray id = newId("msg_");
    const QByteArray milliseconds = QByteArray::number(time.toMSecsSinceEpoch());
    run("INSERT INTO message VALUES (?1, ?2, ?3, ?3, ?4)",
        {id, sessionId.toUtf8(), milliseconds, R"({"role":")" + role + R"(","agent":"build"})"});
    for (const QByteArray &part : parts)
        run("INSERT INTO part VALUES (?1, ?2, ?3, ?4, ?4, ?5)", {newId("prt_"), id, sessionId.toUtf8(), milliseconds, part});
}

void OpencodeWriter::run(const char *sql, const QByteArrayList &values)
{
    sqlite3_stmt *statement = nullptr;
    sqlite3_prepare_v2(m_connection, sql, -1, &statement, nullptr);
    for (int index = 0; index < values.size(); ++index)
        sqlite3_bind_text(statement, index + 1, values[index].constData(), int(values[index].size()), SQLITE_STATIC);
    if (const int result = sqlite3_step(statement); result != SQLITE_DONE && result != SQLITE_ROW)
        qFatal("%s: %s", sql, sqlite3_errmsg(m_connection));
    sqlite3_finalize(statement);
}
