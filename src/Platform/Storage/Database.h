#pragma once

#include "Platform/Result.h"

#include <QList>
#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <variant>

struct sqlite3;
struct sqlite3_stmt;

struct DatabaseError
{
    QString sentence;
};

/// The SQLite database of another program, which may write to it at the same time. Here it is only read.
class Database
{
public:
    using Value = std::variant<qint64, QString>;
    class Row;
    class Query;

    static Result<Database, DatabaseError> open(const QString &path);

    /// A query with a "?" for each value that `rows` will get. It may outlive the database object.
    Result<Query, DatabaseError> prepare(const QString &sql) const;

private:
    using Connection = std::unique_ptr<sqlite3, void (*)(sqlite3 *)>;
    explicit Database(Connection connection) : m_connection(std::move(connection)) {}

    Connection m_connection;
};

/// What a query found, column by column from 0 on.
class Database::Row
{
public:
    bool isNull(int column) const;
    QString text(int column) const; ///< a null text for NULL
    qint64 integer(int column) const;

private:
    friend Query;
    explicit Row(sqlite3_stmt *statement) : m_statement(statement) {}

    sqlite3_stmt *m_statement;
};

class Database::Query
{
public:
    /// All rows that are there now, each as `read` understands it, or a failure: never a part of the rows.
    template<typename Read, typename Item = std::invoke_result_t<Read, const Row &>>
    Result<QList<Item>, DatabaseError> rows(const QList<Value> &values, Read read) const
    {
        QList<Item> items;
        if (const auto problem = run(values, [&](const Row &row) { items << read(row); }))
            return *problem;
        return items;
    }

private:
    friend Database;
    using Statement = std::unique_ptr<sqlite3_stmt, void (*)(sqlite3_stmt *)>;
    explicit Query(Statement statement) : m_statement(std::move(statement)) {}

    std::optional<DatabaseError> run(const QList<Value> &values, const std::function<void(const Row &)> &read) const;

    Statement m_statement;
};
