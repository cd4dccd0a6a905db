/*
 * Reads SQLite databases through SQLite's C interface and turns each failure to open, prepare or
 * run into a sentence that names the file. `open` yields a connection, `prepare` compiles a
 * statement on it, and `run` binds the values, steps through the result and hands each row to a
 * callback, from which `rows` in the header builds its list. A `Row` only points at the
 * statement's current row, so it must not be kept after that callback returns.
 */
#include "Platform/Storage/Database.h"

#include <QFile>
#include <QFileInfo>
#include <QUrl>

#include <sqlite3.h>

#include <array>

using namespace Qt::StringLiterals;

static DatabaseError currentError(sqlite3 *connection)
{
    // SQLite keeps only the message of the latest call on a connection, so this must be called
    // before another call replaces it.
    const QString file = QFileInfo(QFile::decodeName(sqlite3_db_filename(connection, "main"))).fileName();
    return {u"%1 could not be read: %2."_s.arg(file, QString::fromUtf8(sqlite3_errmsg(connection)))};
}

/// SQLite would wait for ever if the database, or one of the files that it keeps beside it, were a named pipe.
static bool isPlainDatabase(const QString &path)
{
    const QString file = path.startsWith("file:"_L1) ? QUrl(path).toLocalFile() : path;
    // A missing file beside the database is fine. Only one that exists as something else, such as
    // a pipe or a folder, counts as strange.
    const auto isStrange = [&file](const char *suffix) {
        const QFileInfo beside(file + QLatin1StringView(suffix));
        return beside.exists() && !beside.isFile();
    };
    return QFileInfo(file).isFile() && std::ranges::none_of(std::array{"-journal", "-wal", "-shm"}, isStrange);
}

Result<Database, DatabaseError> Database::open(const QString &path)
{
    if (!isPlainDatabase(path))
        return DatabaseError{
            u"%1 could not be opened: unable to open database file."_s.arg(QFileInfo(path).fileName())};
    sqlite3 *opened = nullptr;
    const int result =
        sqlite3_open_v2(QFile::encodeName(path).constData(), &opened, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
    // SQLite usually hands out a connection even when opening fails, so it gets its owner before
    // the result is checked. `sqlite3_close_v2` puts off the closing until the last statement is
    // finalized, which is why a query may outlive its database.
    Connection connection(opened, [](sqlite3 *each) { sqlite3_close_v2(each); });
    if (result != SQLITE_OK)
        return DatabaseError{u"%1 could not be opened: %2."_s.arg(QFileInfo(path).fileName(),
                                                                  QString::fromUtf8(sqlite3_errstr(result)))};
    sqlite3_busy_timeout(opened, 100); // in milliseconds, while the database's own program writes
    return Database(std::move(connection));
}

Result<Database::Query, DatabaseError> Database::prepare(const QString &sql) const
{
    sqlite3_stmt *prepared = nullptr;
    const int result = sqlite3_prepare_v2(m_connection.get(), sql.toUtf8().constData(), -1, &prepared, nullptr);
    if (result != SQLITE_OK)
        return currentError(m_connection.get());
    return Query(Query::Statement(prepared, [](sqlite3_stmt *each) { sqlite3_finalize(each); }));
}

std::optional<DatabaseError> Database::Query::run(const QList<Value> &values,
                                                  const std::function<void(const Row &)> &read) const
{
    sqlite3_stmt *statement = m_statement.get();
    int result = SQLITE_OK;
    // SQLite counts parameters from 1, the list from 0. The first failed binding ends the loop; a
    // value without a "?" is such a failure, while a "?" without a value stays NULL.
    for (int index = 0; index < values.size() && result == SQLITE_OK; ++index) {
        if (const auto *text = std::get_if<QString>(&values[index])) {
            const QByteArray bytes = text->toUtf8();
            // `bytes` ends with this block, before the statement runs, so SQLITE_TRANSIENT has
            // SQLite make its own copy.
            result = sqlite3_bind_text(statement, index + 1, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
        } else {
            result = sqlite3_bind_int64(statement, index + 1, std::get<qint64>(values[index]));
        }
    }
    // After a failed binding nothing is stepped, and `result` still holds that failure for the
    // check below.
    if (result == SQLITE_OK)
        while ((result = sqlite3_step(statement)) == SQLITE_ROW)
            read(Row(statement));

    std::optional<DatabaseError> problem;
    // The message is fetched before the statement is reset. The reset then lets the query run
    // again and ends its read of the database, and no value is left over for the next run.
    if (result != SQLITE_DONE)
        problem = currentError(sqlite3_db_handle(statement));
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    return problem;
}

bool Database::Row::isNull(int column) const
{
    // Ask this before `text` or `integer`: those may convert the value, after which SQLite no
    // longer vouches for its type.
    return sqlite3_column_type(m_statement, column) == SQLITE_NULL;
}

QString Database::Row::text(int column) const
{
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(m_statement, column));
    // The length is asked for after the text, as it then counts the bytes of the converted UTF-8.
    // With it, a text that contains a zero byte is not cut short.
    return text ? QString::fromUtf8(text, sqlite3_column_bytes(m_statement, column)) : QString();
}

qint64 Database::Row::integer(int column) const
{
    // NULL gives 0 too, so only `isNull` can tell the two apart.
    return sqlite3_column_int64(m_statement, column);
}
