#include "Platform/Storage/Database.h"

#include "Support.h"

#include <QFile>
#include <QTemporaryDir>

#include <sqlite3.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

/// The program that owns the database.
class Owner
{
public:
    explicit Owner(const QString &path) { sqlite3_open(path.toUtf8().constData(), &m_connection); }
    ~Owner() { sqlite3_close(m_connection); }
    void run(const char *sql) { EXPECT_EQ(sqlite3_exec(m_connection, sql, nullptr, nullptr, nullptr), SQLITE_OK) << sql; }

private:
    sqlite3 *m_connection = nullptr;
};

class DatabaseTest : public testing::Test
{
protected:
    QTemporaryDir folder;
    QString path = folder.filePath(u"garden.db"_s);
    Owner owner{path};
};

static QString title(const Database::Row &row)
{
    return row.text(0);
}

TEST_F(DatabaseTest, readsWhileItsOwnerWrites)
{
    owner.run("PRAGMA journal_mode=WAL; CREATE TABLE beds (title TEXT); INSERT INTO beds VALUES ('beans')");
    const auto database = Database::open(path);
    ASSERT_TRUE(database);
    const auto beds = database->prepare(u"SELECT title FROM beds"_s);
    ASSERT_TRUE(beds);

    owner.run("BEGIN IMMEDIATE; INSERT INTO beds VALUES ('peas')");
    EXPECT_EQ(*beds->rows({}, title), QStringList{u"beans"_s});
    owner.run("COMMIT");
    QStringList titles;
    for (const QString &each : *beds->rows({}, title))
        titles << each;
    EXPECT_EQ(titles, (QStringList{u"beans"_s, u"peas"_s}));
}

TEST_F(DatabaseTest, doesNotWaitForAPipe)
{
    owner.run("CREATE TABLE beds (title TEXT)");
    ASSERT_TRUE(Database::open(path));
    ASSERT_EQ(mkfifo(folder.filePath(u"pipe"_s).toUtf8().constData(), 0600), 0);
    EXPECT_FALSE(Database::open(folder.filePath(u"pipe"_s)));
    ASSERT_EQ(mkfifo((path + "-journal"_L1).toUtf8().constData(), 0600), 0);
    EXPECT_FALSE(Database::open(path));
}

TEST_F(DatabaseTest, readsEachKindOfValue)
{
    owner.run("CREATE TABLE seeds (name, amount, weight, note); INSERT INTO seeds VALUES"
              "('O''Hara''s käse 🌱', 5000000000, 0.5, ''), ('beans', 5000000000, 1, NULL), ('peas', 7, 1, NULL)");
    struct Seed { QString name; qint64 amount; bool hasNote, isNoted; };
    const auto readSeed = [](const Database::Row &row) {
        return Seed{row.text(0), row.integer(1), !row.isNull(3), !row.text(3).isNull()};
    };
    const auto query = Database::open(path)->prepare(u"SELECT * FROM seeds WHERE amount = ? AND name <> ?"_s);
    ASSERT_TRUE(query);
    const auto found = query->rows({5'000'000'000, u"beans"_s}, readSeed);
    ASSERT_EQ(found->size(), 1);
    EXPECT_EQ(found->first().name, u"O'Hara's käse 🌱"_s);
    EXPECT_EQ(found->first().amount, 5'000'000'000);
    EXPECT_TRUE(found->first().hasNote && found->first().isNoted);

    const auto others = query->rows({5'000'000'000, u"O'Hara's käse 🌱"_s}, readSeed);
    ASSERT_EQ(others->size(), 1);
    EXPECT_FALSE(others->first().hasNote || others->first().isNoted);
}

TEST_F(DatabaseTest, tellsAFailureFromNoRows)
{
    owner.run("CREATE TABLE beds (title TEXT)");
    const auto database = Database::open(path);
    const auto beds = database->prepare(u"SELECT title FROM beds"_s);
    EXPECT_TRUE(beds->rows({}, title)->isEmpty());
    owner.run("BEGIN EXCLUSIVE"); // shuts readers out: this database has no write-ahead log
    EXPECT_EQ(beds->rows({}, title).error().sentence, u"garden.db could not be read: database is locked."_s);
    owner.run("COMMIT");
    EXPECT_TRUE(beds->rows({}, title));

    EXPECT_EQ(database->prepare(u"SELECT size FROM beds"_s).error().sentence, u"garden.db could not be read: no such column: size."_s);
    EXPECT_FALSE(database->prepare(u"DELETE FROM beds"_s)->rows({}, title));

    const QString missing = folder.filePath(u"missing.db"_s);
    EXPECT_EQ(Database::open(missing).error().sentence, u"missing.db could not be opened: unable to open database file."_s);
    EXPECT_FALSE(QFile::exists(missing));
}
