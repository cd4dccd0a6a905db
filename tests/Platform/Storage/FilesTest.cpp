#include "Platform/Storage/Files.h"

#include "Support.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include <csignal>

#include <sys/resource.h>

// Each in a process of its own: it limits the size of files.

using namespace Qt::StringLiterals;

static constexpr auto ownerOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;

static QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "none";
}

TEST(Files, readsTheLastBytesFromAWholeCharacterOn)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"transcript"_s);
    const struct { QByteArray content; qint64 bytes; std::optional<QString> text; } cases[] = {
        {"seeds", 100, u"seeds"_s},
        {"seeds", 5, u"seeds"_s},
        {"seeds", 3, u"eds"_s},
        {"a🌱b", 4, u"b"_s}, // cut after the first of four bytes
        {"a🌱b", 5, u"🌱b"_s},
        {"a🌱", 2, u""_s},
        {"line\nbe\xc3", 100, u"line\nbe"_s}, // the writer is half-way through a character
        {"", 100, u""_s},
        {"\xa4 old text", 100, std::nullopt}, // not cut: the byte is wrong
        {"se\xff" "eds", 100, std::nullopt},
    };
    for (const auto &[content, bytes, text] : cases) {
        ASSERT_TRUE(Files::replace(path, content));
        EXPECT_EQ(Files::tail(path, bytes), text) << content.toStdString() << ", last " << bytes;
    }
    EXPECT_EQ(Files::tail(folder.filePath(u"missing"_s), 100), std::nullopt);
}

TEST(Files, replacesWithTheModeThatIsWanted)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"new/keys.env"_s);
    ASSERT_TRUE(Files::replace(path, "KEY=1", Files::Readers::OwnerOnly));
    EXPECT_EQ(QFile::permissions(path), ownerOnly);

    ASSERT_TRUE(QFile::setPermissions(path, ownerOnly | QFile::ReadOther));
    ASSERT_TRUE(Files::replace(path, "KEY=2"));
    EXPECT_EQ(QFile::permissions(path), ownerOnly | QFile::ReadOther);
    ASSERT_TRUE(Files::replace(path, "KEY=3", Files::Readers::OwnerOnly));
    EXPECT_EQ(QFile::permissions(path), ownerOnly);
    EXPECT_EQ(contentOf(path), "KEY=3");

    const auto failed = Files::replace(folder.path(), "no file");
    ASSERT_FALSE(failed);
    EXPECT_TRUE(failed.error().sentence.startsWith(QFileInfo(folder.path()).fileName() + u" could not be saved: "_s));
}

TEST(Files, thatAreSetAsideAreTheOwnersAlone)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"keys.json"_s);
    ASSERT_TRUE(Files::replace(path, "sk-damaged"));
    ASSERT_TRUE(QFile::setPermissions(path, ownerOnly | QFile::ReadGroup | QFile::ReadOther) && Files::moveAside(path));
    EXPECT_EQ(QFile::permissions(folder.filePath(u"keys.damaged.json"_s)), ownerOnly);
}

TEST(Files, keepTheirContentWhenTheNewOneDoesNotFit)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"rules.json"_s);
    ASSERT_TRUE(Files::replace(path, "old"));

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const struct { Files::Readers readers; rlim_t room; qsizetype size; } cases[] = {
        {Files::Readers::AsBefore, 20'000, 50'000},
        {Files::Readers::OwnerOnly, 20'000, 50'000},
        {Files::Readers::AsBefore, 5, 6}, // which Qt first keeps for itself
        {Files::Readers::OwnerOnly, 5, 6},
    };
    for (const auto &[readers, room, size] : cases) {
        const rlimit small{room, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        const auto replaced = Files::replace(path, QByteArray(size, 'x'), readers);
        setrlimit(RLIMIT_FSIZE, &before);
        ASSERT_FALSE(replaced);
        EXPECT_EQ(replaced.error().sentence, u"rules.json could not be saved: File too large."_s);
    }
    EXPECT_EQ(contentOf(path), "old");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList(u"rules.json"_s));
}

TEST(Files, theFirstPrivateOneInAFolderRemovesWhatAKillHasLeft)
{
    const QTemporaryDir folder;
    for (const QString &name : {u"keys.env.brillhaven-unsaved-aB3xYz"_s, u"keys.env.backup"_s})
        ASSERT_TRUE(Files::replace(folder.filePath(name), "KEY=1"));
    ASSERT_TRUE(Files::replace(folder.filePath(u"rules.json"_s), "[]", Files::Readers::OwnerOnly));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), (QStringList{u"keys.env.backup"_s, u"rules.json"_s}));
}

TEST(Files, keepsEveryDamagedFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"rules.json"_s);
    for (const QByteArray content : {"first", "second", "third"}) {
        ASSERT_TRUE(Files::replace(path, content));
        EXPECT_TRUE(Files::moveAside(path));
    }
    EXPECT_FALSE(QFile::exists(path));
    EXPECT_EQ(contentOf(folder.filePath(u"rules.damaged.json"_s)), "first");
    EXPECT_EQ(contentOf(folder.filePath(u"rules.damaged2.json"_s)), "second");
    EXPECT_EQ(contentOf(folder.filePath(u"rules.damaged3.json"_s)), "third");
}
