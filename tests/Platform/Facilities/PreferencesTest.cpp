#include "Platform/Linux/FilePreferences.h"

#include "Support.h"

#include <QCborArray>
#include <QCborMap>
#include <QDeadlineTimer>
#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTemporaryDir>

#include <atomic>
#include <csignal>
#include <sys/fsuid.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Each in a process of its own: it forks.

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(PreferenceStore, readsWhatCountsAsTheWantedKind)
{
    const struct
    {
        PreferenceValue stored;
        std::optional<QString> text;
        std::optional<bool> truth;
        std::optional<qint64> wholeNumber;
        std::optional<double> number;
    } cases[] = {
        {.stored = u"1.5"_s, .text = u"1.5"_s},
        {.stored = u"YES"_s, .text = u"YES"_s, .truth = true},
        {.stored = u"0"_s, .text = u"0"_s, .truth = false},
        {.stored = true, .truth = true},
        {.stored = 3, .text = u"3"_s, .truth = true, .wholeNumber = 3, .number = 3},
        {.stored = 0.5, .text = u"0.5"_s, .truth = true, .number = 0.5},
        {.stored = 1e6, .text = u"1000000"_s, .truth = true, .number = 1e6},
        {.stored = QByteArray("yes")},
        {.stored = QStringList{u"yes"_s}},
    };
    PreferenceStore store;
    for (const auto &expected : cases) {
        SCOPED_TRACE(&expected - cases);
        store.set(u"key", expected.stored);
        EXPECT_EQ(store.text(u"key"), expected.text);
        EXPECT_EQ(store.truth(u"key"), expected.truth);
        EXPECT_EQ(store.wholeNumber(u"key"), expected.wholeNumber);
        EXPECT_EQ(store.number(u"key"), expected.number);
    }
}

namespace {

struct PreferenceFiles : testing::Test
{
    PreferenceStore *suite() const { return &preferences->suite(u"suite"_s); }

    void restart()
    {
        preferences = nullptr; // saves
        preferences = std::make_unique<FilePreferences>(folder);
    }

    void restartWith(const QByteArray &content)
    {
        preferences = nullptr;
        QDir().mkpath(folder);
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        preferences = std::make_unique<FilePreferences>(folder);
    }

    static QByteArray content(const QString &path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
    }

    QTemporaryDir place;
    const QString folder = place.filePath(u"settings"_s);
    const QString path = folder + u"/suite.cbor"_s;
    std::unique_ptr<FilePreferences> preferences = std::make_unique<FilePreferences>(folder);
};

} // namespace

TEST_F(PreferenceFiles, keepEveryKindForThisUserOnly)
{
    const PreferenceStore::Entries entries{
        {u"text"_s, u"1.5 ü"_s}, {u"truth"_s, true}, {u"whole"_s, 2}, {u"number"_s, 2.0},
        {u"texts"_s, QStringList{u"a"_s, u"b"_s}}, {u"none"_s, QStringList()}, {u"bytes"_s, QByteArray("\0\xff", 2)},
    };
    for (const auto &[key, value] : entries)
        suite()->set(key, value);
    suite()->set(u"removed", true);
    suite()->set(u"removed", {});
    preferences->standard().set(u"text", u"another"_s);

    restart();
    EXPECT_EQ(suite()->entries(), entries);
    EXPECT_EQ(preferences->standard().text(u"text"), u"another"_s);
    EXPECT_EQ(QFile::permissions(path) & 0x0fff, QFile::ReadUser | QFile::WriteUser);
    EXPECT_EQ(QFile::permissions(folder) & 0x0fff, QFile::ReadUser | QFile::WriteUser | QFile::ExeUser);
}

TEST_F(PreferenceFiles, keepWhatOnlyAnotherVersionUnderstands)
{
    const QCborMap map{{u"map"_s, QCborMap{{u"a"_s, 1}}}, {u"mixed"_s, QCborArray{u"a"_s, 1}}, {u"known"_s, true}};
    restartWith(map.toCborValue().toCbor());
    EXPECT_EQ(suite()->entries().size(), 1U);
    suite()->set(u"known", false);
    suite()->set(u"mixed", u"ours"_s);
    restart();
    suite()->set(u"new", 1);
    preferences = nullptr;
    const QCborMap saved = QCborValue::fromCbor(content(path)).toMap();
    EXPECT_EQ(QJsonDocument(saved.toJsonObject()).toJson(QJsonDocument::Compact),
              R"({"known":false,"map":{"a":1},"mixed":"ours","new":1})");
}

TEST_F(PreferenceFiles, areSavedWithoutBeingAsked)
{
    suite()->set(u"key", true);
    const QDeadlineTimer limit(patience);
    while (!QFile::exists(path) && !limit.hasExpired())
        std::this_thread::yield();
    EXPECT_TRUE(QFile::exists(path));
}

TEST_F(PreferenceFiles, areMovedAsideWhenDamaged)
{
    const QByteArray damaged[] = {"", "no preferences"};
    for (const QByteArray &content : damaged) {
        restartWith(content);
        EXPECT_TRUE(suite()->entries().empty());
        suite()->set(u"key", true);
    }
    restart();
    EXPECT_EQ(suite()->truth(u"key"), true);
    EXPECT_EQ(content(folder + u"/suite.damaged.cbor"_s), damaged[0]);
    EXPECT_EQ(content(folder + u"/suite.damaged2.cbor"_s), damaged[1]);
}

TEST_F(PreferenceFiles, areNotWaitedForWhereAPipeHasTheirName)
{
    QDir().mkpath(folder);
    ASSERT_EQ(mkfifo(path.toUtf8().constData(), 0644), 0);
    suite()->set(u"key", true);
    restart();
    EXPECT_EQ(suite()->truth(u"key"), true);
}

TEST_F(PreferenceFiles, areReadPastUnknownKinds)
{
    const QCborMap map{{u"a"_s, QCborValue()}, {u"b"_s, QCborMap()}, {u"c"_s, QCborArray{u"text"_s, 1}}, {u"d"_s, 4}};
    restartWith(map.toCborValue().toCbor());
    EXPECT_EQ(suite()->entries(), (PreferenceStore::Entries{{u"d"_s, 4}}));
}

TEST_F(PreferenceFiles, joinWhatWasChangedWhileTheyCouldNotBeRead)
{
    restartWith(QCborMap{{u"changed"_s, 1}, {u"steady"_s, 1}}.toCborValue().toCbor());
    QFile::setPermissions(path, {});
    setfsuid(65534); // the administrator may read everything
    EXPECT_FALSE(suite()->isRead());
    suite()->set(u"changed", 2);
    suite()->flush();
    setfsuid(geteuid());

    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
    suite()->flush();
    restart();
    EXPECT_EQ(suite()->entries(), (PreferenceStore::Entries{{u"changed"_s, 2}, {u"steady"_s, 1}}));
}

TEST_F(PreferenceFiles, reportOnceThatTheyCannotBeWritten)
{
    QFile inTheWay(folder);
    ASSERT_TRUE(inTheWay.open(QIODevice::WriteOnly));

    testing::internal::CaptureStdout();
    for (int i = 0; i < 3; ++i) {
        suite()->set(u"key", i);
        suite()->flush();
    }
    const std::string lines = testing::internal::GetCapturedStdout();
    EXPECT_EQ(std::ranges::count(lines, '\n'), 1) << lines;
    EXPECT_EQ(suite()->wholeNumber(u"key"), 2);

    inTheWay.remove();
    restart();
    EXPECT_EQ(suite()->wholeNumber(u"key"), 2);
}

TEST_F(PreferenceFiles, loseNothingOfTwoThreads)
{
    const auto write = [store = suite()](const QString &name) {
        for (int i = 0; i < 300; ++i) {
            store->set(name + QString::number(i), i);
            if (i % 50 == 0)
                store->flush();
        }
    };
    {
        const std::jthread one(write, u"one"_s), other(write, u"other"_s);
    }
    restart();
    EXPECT_EQ(suite()->entries().size(), 600);
}

TEST_F(PreferenceFiles, holdTheOldOrTheNewContentAfterAKill)
{
    constexpr int steadyKeys = 300;
    for (int i = 0; i < steadyKeys; ++i)
        suite()->set(u"steady%1"_s.arg(i), u"value"_s);
    suite()->set(u"count", 0);
    preferences = nullptr; // only the writers below save from now on

    void *memory = mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto &saved = *new (memory) std::atomic<int>(0);
    for (int round = 0; round < 200 && !HasFailure(); ++round) {
        const int before = saved;
        const pid_t writer = fork();
        if (writer == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            FilePreferences ours(folder);
            PreferenceStore *store = &ours.suite(u"suite"_s);
            for (int count = before + 1;; ++count) {
                store->set(u"count", count);
                store->flush();
                saved = count;
            }
        }
        // A fork may inherit a lock from a thread that is just ending, and then never saves.
        for (const QDeadlineTimer end(2s); saved == before && !end.hasExpired();)
            std::this_thread::sleep_for(100us);
        std::this_thread::sleep_for(round * 5us); // each time at another point of a save
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        const QDir left(folder, u"suite.cbor.*"_s); // every fork picks the same names for unfinished files
        for (const QString &name : left.entryList())
            QFile::remove(left.filePath(name));

        restart();
        ASSERT_TRUE(suite());
        const qint64 found = suite()->wholeNumber(u"count").value_or(-1);
        EXPECT_TRUE(found == saved || found == saved + 1) << found << " instead of " << saved;
        EXPECT_EQ(suite()->entries().size(), steadyKeys + 1);
        saved = int(found);
        preferences = nullptr;
    }
    EXPECT_GT(saved, 150);
    munmap(memory, sizeof(std::atomic<int>));
}
